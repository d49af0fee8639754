import { Browser } from '@capacitor/browser';

/** Opens an address outside of the application: in the phone's browser view, or in a new tab. */
export const openBrowser = (url: string): void => void Browser.open({ url });
