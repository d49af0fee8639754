import { currentDevice } from '#bridge/device';

export const testUserAgent = (pattern: RegExp): boolean => pattern.test(navigator.userAgent);
export const matchMedia = (query: string): boolean => window.matchMedia(query).matches;

/** The application installed on a phone or tablet. */
export const nativePlatform = (): boolean => ['ios', 'android'].includes(currentDevice()?.platform ?? '');
export const mobile = nativePlatform;
/** Inside the desktop host. */
export const isBureau = (): boolean => currentDevice()?.platform === 'desktop';

export const android = (): boolean => currentDevice()?.platform === 'android' || testUserAgent(/android/i);
export const iphone = (): boolean => testUserAgent(/iphone/i);
export const ipod = (): boolean => testUserAgent(/ipod/i);
/** Since iOS 13 an iPad says that it is a Mac. */
export const ipadIos13 = (): boolean => testUserAgent(/macintosh/i) && matchMedia('(any-pointer: coarse)');
export const ipad = (): boolean => testUserAgent(/ipad/i) || ipadIos13();
export const ios = (): boolean => currentDevice()?.platform === 'ios' || iphone() || ipod() || ipad();

export const tablet = (): boolean =>
  ipad() || (android() && !testUserAgent(/mobile/i) && !matchMedia('(max-width: 599px)'));
export const phone = (): boolean => mobile() && !tablet();
export const gridOnSmallDevice = phone;

export const smallScreen = (): boolean => innerWidth < 990;
export const smallerThanXLScreen = (): boolean => innerWidth < 1200;
export const orientation = (): 'portrait' | 'landscape' =>
  innerWidth < innerHeight ? 'portrait' : 'landscape';

export const iosVersion = (): number =>
  currentDevice()?.platform === 'ios' ? currentDevice()!.systemVersion : 0;
/** The SDK level. */
export const androidVersion = (): number =>
  currentDevice()?.platform === 'android' ? currentDevice()!.systemVersion : 0;
