import type { NavigationError } from '@angular/router';
import { send } from '#kit/http/http';

const isOld = () => performance.now() > 60_000;

/**
 * A page that stayed open while a new version was installed asks for files that are gone: loading its address anew brings
 * the new ones. A page that has only just started does not, or a broken server would make it go round in circles.
 */
export function loadAnew({ url }: Pick<NavigationError, 'url'>): void {
  if (isOld()) location.assign(new URL(url.slice(1), document.baseURI));
}

/** Whether the same holds for a file that has not come to an open page, and loading that page anew would succeed. */
export const isReplaced = (): Promise<boolean> =>
  send({ url: document.baseURI, timeout: 5000 }).then(isOld, () => false);
