import { bootstrapApplication } from '@angular/platform-browser';
import { Shell } from './layout/shell.ts';

bootstrapApplication(Shell).catch((error: unknown) => console.error(error));
