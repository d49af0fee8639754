import type { Type } from '@angular/core';
import type { ShellModalName } from '../../bridge/messages.ts';

type Name = ShellModalName | 'SelectProfileModalComponent' | 'OtpComponent';

/** The modals that are opened by name, most of them by the management application; loaded when they open. */
export const modals: Partial<Record<Name, () => Promise<Type<unknown>>>> = {
  SelectProfileModalComponent: async () =>
    (await import('../pages/login/selectProfile.ts')).SelectProfileModalComponent,
  OtpComponent: async () => (await import('../pages/login/otp.ts')).OtpComponent,
  SettingsPage: async () => (await import('../pages/settings.ts')).SettingsPage,
  AboutPage: async () => (await import('../pages/about.ts')).AboutPage,
};
