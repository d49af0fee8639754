import { type FrameWindow, frameId } from '../../bridge/messages.ts';

/** The window of the management application; none while another page of the shell shows. */
export const frameWindow = (): FrameWindow | null | undefined =>
  (document.getElementById(frameId) as HTMLIFrameElement | null)?.contentWindow;
