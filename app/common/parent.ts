import type { FrameMessage } from '#bridge/messages';

/** Posts a message to the shell around the frame. Outside a frame nobody hears it. */
export function callParent(message: FrameMessage): void {
  if (window.parent !== window) window.parent.postMessage(message, location.origin);
}
