import { media } from '#kit/media/media';

/** The page around the frame: the frame itself grows as soon as a dialog takes the place of the menus. */
function wholePage(): Window {
  try {
    return window.parent.document ? window.parent : window;
  } catch {
    return window; // a foreign page around ours
  }
}

/** A phone held sideways: a window inside the page would have no room for its content. */
export const isFlat = media('(height < 500px)', wholePage());
