import { ErrorHandler, provideBrowserGlobalErrorListeners } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { currentDevice } from '#bridge/device';
import { startedMark } from '#bridge/messages';
import { connection } from '#kit/http/http';
import { loadIcons } from '#kit/icons/load';
import { completeBrowser } from '#kit/page/olderBrowsers';
import { house } from '#kit/timing/house';
import './everyScreen.ts';
import { config } from './common/config.ts';
import { Errors } from './common/errors.ts';
import { keepAffiliation } from './layout/affiliation.ts';
import { SCREENS } from './layout/screen.ts';
import { Shell } from './layout/shell.ts';
import { screens } from './screens.ts';
import { allowSound } from './services/sound.ts';

document.documentElement.setAttribute(startedMark, '');
house.zone = config.timeZone;
void loadIcons();
allowSound();
connection.isCut = () => currentDevice()?.network.connected === false;

if (keepAffiliation(location.href)) {
  location.replace(config.affiliation.urlRedirect);
} else {
  completeBrowser()
    .then(() =>
      bootstrapApplication(Shell, {
        providers: [
          provideBrowserGlobalErrorListeners(),
          { provide: ErrorHandler, useClass: Errors },
          { provide: SCREENS, useValue: screens },
        ],
      }),
    )
    .catch((error: unknown) => console.error(error));
}
