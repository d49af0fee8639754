import { InjectionToken, type Type } from '@angular/core';

/** The lazy import of each screen, by the name of its route. */
export type Screens = Readonly<Partial<Record<string, () => Promise<Type<unknown>>>>>;
export const SCREENS = new InjectionToken<Screens>('screens');
