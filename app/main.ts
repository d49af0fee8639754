import { ErrorHandler, provideBrowserGlobalErrorListeners } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { Errors } from './common/errors.ts';
import { SCREENS } from './layout/screen.ts';
import { Shell } from './layout/shell.ts';
import { screens } from './screens.ts';

bootstrapApplication(Shell, {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: Errors },
    { provide: SCREENS, useValue: screens },
  ],
}).catch((error: unknown) => console.error(error));
