import type { Type } from '@angular/core';

export type LoadModal = () => Promise<Type<unknown>>;

/** Modals that open from several places, some of them by the name that the management application gives. */
export const modals = {
  SelectProfileModalComponent: async () =>
    (await import('../pages/login/selectProfile.ts')).SelectProfileModalComponent,
  OtpComponent: async () => (await import('../pages/login/otp.ts')).OtpComponent,
  SettingsPage: async () => (await import('../pages/settings.ts')).SettingsPage,
  TermsConditionsPopupComponent: async () =>
    (await import('../pages/parts/termsPopup.ts')).TermsConditionsPopupComponent,
  AboutPage: async () => (await import('../pages/about.ts')).AboutPage,
  SelectPictureComponent: async () =>
    (await import('../pages/pictures/selectPicture.ts')).SelectPictureComponent,
  MyAccountComponent: async () => (await import('../pages/myAccount.ts')).MyAccountComponent,
  AuthorizationLoginComponent: async () =>
    (await import('../pages/authorizationLogin.ts')).AuthorizationLoginComponent,
  IntegrationEmployeurdModalComponent: async () =>
    (await import('../pages/employeurD/integration.ts')).IntegrationEmployeurdModalComponent,
  ExportEmployeurdModalComponent: async () =>
    (await import('../pages/employeurD/export.ts')).ExportEmployeurdModalComponent,
} satisfies Record<string, LoadModal>;
