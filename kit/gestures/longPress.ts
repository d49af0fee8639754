import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

const wait = 600;
/** A finger is never quite still. */
const slip = 10;

/**
 * `(longPress)="choose()"`: a finger or the mouse held on the element, a right click, or the keyboard's menu key.
 * The click that follows a long press is not one.
 */
@Directive({
  selector: '[longPress]',
  host: {
    style:
      'touch-action: manipulation; -webkit-touch-callout: none; -webkit-user-select: none; user-select: none',
    '(contextmenu)': 'menu($event)',
  },
})
export class LongPress {
  readonly longPress = output();
  readonly touchEnded = output();
  private readonly press = { timer: 0, x: 0, y: 0, isDone: false };

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Before the element's own click handlers hear it.
    const stop = (event: MouseEvent) => {
      if (!this.press.isDone) return;
      this.press.isDone = false;
      // A click by keyboard follows no press.
      if (event.detail === 0) return;
      event.stopImmediatePropagation();
      event.preventDefault();
    };
    element.addEventListener('click', stop, { capture: true });
    // Not by the host: every movement of a finger would refresh the screen.
    const move = (event: PointerEvent) => this.move(event);
    const end = () => this.end();
    element.addEventListener('pointerdown', (event) => {
      // Of hundreds of cards few are ever pressed. What listens already is not added again.
      element.addEventListener('pointermove', move);
      for (const type of ['pointerup', 'pointercancel', 'pointerleave']) element.addEventListener(type, end);
      this.start(event);
    });
    element.addEventListener('touchend', () => this.touchEnded.emit());
    inject(DestroyRef).onDestroy(() => this.end());
  }

  private start({ button, clientX, clientY }: PointerEvent): void {
    this.end();
    this.press.isDone = false;
    if (button) return;
    Object.assign(this.press, { x: clientX, y: clientY, timer: setTimeout(() => this.run(), wait) });
  }

  private move({ clientX, clientY }: PointerEvent): void {
    if (Math.hypot(clientX - this.press.x, clientY - this.press.y) > slip) this.end();
  }

  private end(): void {
    clearTimeout(this.press.timer);
  }

  /** Phones ask for a menu during a long press, desktops at a right click. */
  protected menu(event: Event): void {
    event.preventDefault();
    if (!this.press.isDone) this.run();
  }

  private run(): void {
    this.end();
    this.press.isDone = true;
    this.longPress.emit();
  }
}
