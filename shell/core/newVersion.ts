import type { NavigationError } from '@angular/router';

/**
 * A page that stayed open while a new version was installed asks for files that are gone: loading its address anew brings
 * the new ones. A page that has only just started does not, or a broken server would make it go round in circles.
 */
export function loadAnew({ url }: Pick<NavigationError, 'url'>): void {
  if (performance.now() > 60_000) location.assign(new URL(url.slice(1), document.baseURI));
}
