import { Capacitor } from '@capacitor/core';
import {
  ErrorHandler,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { UrlSerializer, provideRouter, withNavigationErrorHandler } from '@angular/router';
import { TranslateLoader, TranslateService, provideTranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { type Device, currentDevice } from '#bridge/device';
import { canStore, readStored } from '#bridge/storage';
import { connection } from '#kit/http/http';
import { loadIcons } from '#kit/icons/load';
import { completeBrowser } from '#kit/page/olderBrowsers';
import { App } from './core/app.ts';
import { AppConfig, type Environment, initializeInnerEnvironment, readEnvironment } from './core/config.ts';
import { simulatedKind } from './core/device/simulatedKind.ts';
import { DeepLinkUrlSerializer } from './core/deepLinks.ts';
import { ErrorService } from './core/errorService.ts';
import { MultiTranslateLoader } from './core/i18n.ts';
import { loadAnew } from './core/newVersion.ts';
import { routes } from './core/routes.ts';
import { StorageService } from './core/storage.ts';

async function start(): Promise<void> {
  if (!canStore()) throw new Error('The browser keeps nothing for this page.');
  await completeBrowser();
  void loadIcons();
  // Whoever has no session in this tab mostly signs in: that page comes while the application starts.
  if (!readStored('accessToken')) void import('./pages/login/routes.ts');
  const environment = await readEnvironment();
  window.device = await openDevice(environment);
  connection.isCut = () => currentDevice()?.network.connected === false;
  initializeInnerEnvironment(environment);
  await bootstrapApplication(App, {
    providers: [
      provideBrowserGlobalErrorListeners(),
      { provide: ErrorHandler, useExisting: ErrorService },
      provideRouter(routes, withNavigationErrorHandler(loadAnew)),
      { provide: UrlSerializer, useClass: DeepLinkUrlSerializer },
      { provide: AppConfig, useValue: new AppConfig(environment) },
      provideTranslateService({
        loader: { provide: TranslateLoader, useValue: new MultiTranslateLoader(environment.version) },
      }),
      provideAppInitializer(() => {
        void inject(StorageService).loadCache(); // the first page asks for it as soon as the texts are there
        return firstValueFrom(inject(TranslateService).use(environment.isSchool ? 'fr_school' : 'fr'));
      }),
    ],
  });
}

/** The phone around the page, or the one that this tab plays. */
async function openDevice({ simulatedDevice }: Environment): Promise<Device | undefined> {
  if (Capacitor.isNativePlatform()) return (await import('./core/device/nativeDevice.ts')).nativeDevice();
  const kind = simulatedDevice && simulatedKind();
  return kind ? (await import('./core/device/simulatedDevice.ts')).simulatedDevice(kind) : undefined;
}

start().catch((error: unknown) => {
  console.error(error);
  document.body.style.padding = '24px';
  document.body.textContent = canStore()
    ? "L'application n'a pas pu démarrer. Vérifiez votre connexion à Internet, puis actualisez la page."
    : 'Tolvanex garde votre session dans le navigateur, et celui-ci le refuse. Permettez les témoins (cookies) et les ' +
      'données de sites dans ses réglages, puis actualisez la page.';
});
