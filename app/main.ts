import { bootstrapApplication } from '@angular/platform-browser';
import { SCREENS } from './layout/screen.ts';
import { Shell } from './layout/shell.ts';
import { screens } from './screens.ts';

bootstrapApplication(Shell, { providers: [{ provide: SCREENS, useValue: screens }] }).catch(
  (error: unknown) => console.error(error),
);
