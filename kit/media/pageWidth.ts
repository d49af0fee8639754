import { type Signal, signal } from '@angular/core';

const width = signal(window.innerWidth);
addEventListener('resize', () => width.set(window.innerWidth));

/** Width of this page in pixels; in the frame, of the frame. */
export const pageWidth: Signal<number> = width;
