import { bootstrapApplication } from '@angular/platform-browser';
import { App } from './core/app.ts';

bootstrapApplication(App).catch((error: unknown) => console.error(error));
