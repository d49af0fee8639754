import { InjectionToken } from '@angular/core';

/** The icon above the sentence of a list without rows: that of the screen. In a dialog there is none. */
export const EMPTY_ICON = new InjectionToken<() => string | undefined>('emptyIcon');
