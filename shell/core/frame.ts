import { type Awaited, type FrameWindow, frameId, startedMark, waitingFrame } from '#bridge/messages';
import { wait } from '#kit/timing/wait';

const frame = () => document.getElementById(frameId) as HTMLIFrameElement | null;

/** The window of the management application; none while another page of the shell shows. */
export const frameWindow = (): FrameWindow | null | undefined => frame()?.contentWindow;

/** The management application, at the screen that it showed last. (A page of the shell is not opened again.) */
export const frameAddress = (lastRoute: string): string =>
  `assets/sub/index.html#!/${lastRoute.startsWith('/') ? lastRoute.slice(1) : ''}`;

/**
 * Starts the management application behind the sign-in, where it waits for a session. Browsers that can't move a frame
 * without loading it anew open it beside the menus.
 */
export function prepareFrame(address: string): void {
  if (!('moveBefore' in document.body) || frame()) return;
  const prepared = newFrame(address);
  prepared.setAttribute(waitingFrame.attribute, 'session' satisfies Awaited);
  prepared.inert = true;
  document.body.append(prepared);
}

/** The session is there, and the profile too unless that is still to come. */
export function startFrame(awaited?: Awaited): void {
  const prepared = frame();
  if (!prepared?.hasAttribute(waitingFrame.attribute)) return;
  if (awaited) prepared.setAttribute(waitingFrame.attribute, awaited);
  else prepared.removeAttribute(waitingFrame.attribute);
  prepared.contentWindow?.dispatchEvent(new Event(waitingFrame.event));
}

let dialogs = 0;

/** One more dialog lies over the management application, or one less. */
export function cover(change: 1 | -1): void {
  dialogs += change;
  if (!frame()?.hasAttribute(waitingFrame.attribute)) frameWindow()?.coverFromShell?.(dialogs > 0);
}

/**
 * The session has ended: whatever the frame still waits for must not bring it back. Gives what its screen has not saved.
 */
export function dropFrame(): string | undefined {
  const unsaved = frameWindow()?.unsavedFromShell?.();
  frame()?.remove();
  return unsaved;
}

/** Gives the management application its place beside the menus. */
export function placeFrame(place: Element, address: string): HTMLIFrameElement {
  const prepared = frame();
  if (prepared?.parentElement !== document.body) {
    const opened = newFrame(address);
    place.append(opened);
    return opened;
  }
  place.moveBefore(prepared, null);
  prepared.inert = false;
  startFrame();
  return prepared;
}

function newFrame(address: string): HTMLIFrameElement {
  const opened = document.createElement('iframe');
  opened.id = frameId;
  opened.src = address;
  opened.onload = () => void mend(opened, address);
  return opened;
}

/** When the line was cut, or a new version installed, between its page and its files, a frame would stay empty for good. */
async function mend(opened: HTMLIFrameElement, address: string): Promise<void> {
  if (opened.contentDocument?.documentElement.hasAttribute(startedMark)) return;
  await wait(2000);
  if (!opened.isConnected) return;
  if (opened.contentDocument) opened.contentWindow!.location.reload();
  else opened.src = address; // the browser's own page stands there
}
