import type { Type } from '@angular/core';
import type { ShellModalName } from '../../bridge/messages.ts';

/** The modals that the management application opens by name, loaded when it does. */
export const modals: Partial<Record<ShellModalName, () => Promise<Type<unknown>>>> = {};
