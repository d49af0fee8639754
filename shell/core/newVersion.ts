import type { NavigationError } from '@angular/router';
import { send } from '#kit/http/http';

/**
 * A page that stayed open while a new version was installed asks for files that are gone: loading its address anew brings
 * the new ones. A page that has only just started does not, or a broken server would make it go round in circles.
 */
export function loadAnew({ url }: Pick<NavigationError, 'url'>): void {
  if (performance.now() > 60_000) location.assign(new URL(url.slice(1), document.baseURI));
}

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
