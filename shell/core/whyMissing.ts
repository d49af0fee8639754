import { send } from '#kit/http/http';

/**
 * Why a part of the application has not come, as a translation key. When our server answers, only loading the page anew
 * brings it: a new version has replaced its file, or the browser won't ask for it twice.
 */
export async function whyMissing(): Promise<'PART_NOT_LOADED' | 'NETWORK_UNREACHABLE'> {
  const url = new URL('assets/environment.json', document.baseURI).href;
  return send({ url, timeout: 5000 }).then(
    () => 'PART_NOT_LOADED',
    () => 'NETWORK_UNREACHABLE',
  );
}
