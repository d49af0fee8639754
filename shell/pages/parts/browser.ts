import { nativePlatform } from '../../core/platform.ts';

/** Opens an address outside of the application: in the phone's browser view, or in a new tab. */
export function openBrowser(url: string): void {
  if (nativePlatform()) void import('@capacitor/browser').then(({ Browser }) => Browser.open({ url }));
  else window.open(url, '_blank', 'noopener');
}
