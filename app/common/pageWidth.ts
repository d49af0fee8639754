import { type Signal, signal } from '@angular/core';

const width = signal(window.innerWidth);
addEventListener('resize', () => width.set(window.innerWidth));

/** Width of this application's part of the page, in pixels. */
export const pageWidth: Signal<number> = width;
