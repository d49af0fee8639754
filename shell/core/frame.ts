import { computed, signal } from '@angular/core';
import { type Awaited, type FrameWindow, frameId, startedMark, waitingFrame } from '#bridge/messages';
import { wait } from '#kit/timing/wait';
import { whyMissing } from './whyMissing.ts';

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

/** The management application, once it works beside the menus. */
const work = () => (frame()?.hasAttribute(waitingFrame.attribute) ? undefined : frameWindow());

/** "Back" then reaches first what lies over the management application. */
export const keepsBack = (): boolean => !!work()?.coverFromShell;

const dialogs = signal(0);

/** Dialogs of the shell lie over the management application. */
export const isFrameCovered = computed(() => dialogs() > 0);

/** One more dialog lies over it, or one less. */
export function cover(change: 1 | -1): void {
  dialogs.update((open) => open + change);
  work()?.coverFromShell?.(isFrameCovered());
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
  // The shell's address has changed since the frame began: until the frame changes its own, browsers lead "Back" past it.
  const { history } = prepared.contentWindow!;
  history.replaceState(history.state, '');
  prepared.inert = false;
  startFrame();
  return prepared;
}

/** Why the management application has not come yet, as a translation key. */
export const frameFault = signal<'NETWORK_RETRYING' | 'PAGE_NOT_LOADED' | undefined>(undefined);

function newFrame(address: string): HTMLIFrameElement {
  const opened = document.createElement('iframe');
  opened.id = frameId;
  opened.src = address;
  let failures = 0;
  opened.onload = () => {
    const hasStarted = opened.contentDocument?.documentElement.hasAttribute(startedMark);
    frameFault.set(hasStarted ? undefined : failures < 2 ? 'NETWORK_RETRYING' : 'PAGE_NOT_LOADED');
    if (!hasStarted) void mend(opened, address, Math.min(2000 * 2 ** failures++, 60_000));
  };
  return opened;
}

/**
 * When the line was cut, or a new version installed, between its page and its files, a frame would stay empty for good.
 * While the server answers and a file is missing all the same, it is asked for less and less often.
 */
async function mend(opened: HTMLIFrameElement, address: string, pause: number): Promise<void> {
  await wait(pause);
  while (opened.isConnected && (await whyMissing()) === 'NETWORK_UNREACHABLE') {
    frameFault.set('NETWORK_RETRYING');
    await wait(3000);
  }
  if (!opened.isConnected) return;
  if (opened.contentDocument) opened.contentWindow!.location.reload();
  else opened.src = address; // the browser's own page stands there
}
