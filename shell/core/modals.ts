import type { Type } from '@angular/core';
import type { ShellModalName } from '../../bridge/messages.ts';

type Name = ShellModalName | 'SelectProfileModalComponent' | 'OtpComponent';

/** The modals that are opened by name, most of them by the management application; loaded when they open. */
export const modals: Partial<Record<Name, () => Promise<Type<unknown>>>> = {};
