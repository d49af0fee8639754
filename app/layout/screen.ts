import { InjectionToken, type Type } from '@angular/core';

/** The lazy import of each screen, by the name of its route. */
export type Screens = Readonly<Record<string, () => Promise<Type<unknown>>>>;
export const SCREENS = new InjectionToken<Screens>('screens');
