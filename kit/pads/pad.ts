import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import SignaturePad from 'signature_pad';

/** Thinnest and thickest stroke for the width of a pad. */
function penOf(width: number): readonly [number, number] {
  if (width < 900) return [1, 3];
  return width < 1500 ? [3, 6] : [5, 10];
}

const copyOf = (canvas: HTMLCanvasElement): HTMLCanvasElement => {
  const copy = document.createElement('canvas');
  copy.width = canvas.width;
  copy.height = canvas.height;
  copy.getContext('2d')!.drawImage(canvas, 0, 0);
  return copy;
};

/** A surface to sign or draw on, as wide as its place; its drawing survives when that changes. */
@Component({
  selector: 'app-pad',
  template: `<canvas #canvas role="img" [attr.aria-label]="label()"></canvas>`,
  styles: `
    :host {
      display: block;
      background: var(--pad-background) center / 100% 100% no-repeat;
    }
    :host([hidden]) {
      display: none;
    }
    canvas {
      display: block;
    }
  `,
})
export class Pad {
  readonly label = input.required<string>();
  /** Height of the pad for a width of one. */
  readonly ratio = input.required<number>();
  /** A data address with what is already drawn. */
  readonly image = input<string | null>();
  /** Somebody has drawn a line. */
  readonly changed = output();

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly isEmpty = signal(true);
  /** The drawing at the size at which it was made, so that no change of size blurs it for good. */
  private readonly drawn = signal<HTMLCanvasElement | HTMLImageElement | null>(null);
  private readonly pad = signal<SignaturePad | null>(null);

  constructor() {
    const host = inject(DestroyRef);
    afterNextRender(() => {
      const canvas = this.canvas().nativeElement;
      const pad = new SignaturePad(canvas, { penColor: '#1e87ca' });
      pad.addEventListener('endStroke', () => this.keep());
      const observer = new ResizeObserver(() => this.resize());
      observer.observe(canvas.parentElement!);
      this.pad.set(pad);
      this.resize();
      host.onDestroy(() => {
        observer.disconnect();
        pad.off();
      });
    });
    effect(() => {
      const image = this.image();
      if (this.pad()) untracked(() => void this.load(image));
    });
  }

  /** The drawing as a PNG, or null while nothing is drawn. */
  toImage(): string | null {
    return this.isEmpty() ? null : this.canvas().nativeElement.toDataURL('image/png');
  }

  clear(): void {
    this.pad()?.clear();
    this.drawn.set(null);
    this.isEmpty.set(true);
  }

  private keep(): void {
    this.drawn.set(copyOf(this.canvas().nativeElement));
    this.isEmpty.set(false);
    this.changed.emit();
  }

  private async load(image: string | null | undefined): Promise<void> {
    this.clear();
    if (!image) return;
    const picture = new Image();
    picture.src = image;
    await picture.decode().catch(() => undefined);
    // Meanwhile someone may have begun to draw, or the picture is broken.
    if (this.image() !== image || !picture.width || !this.isEmpty()) return;
    this.drawn.set(picture);
    this.isEmpty.set(false);
    this.draw();
  }

  private draw(): void {
    const { nativeElement: canvas } = this.canvas();
    const drawn = this.drawn();
    if (drawn) canvas.getContext('2d')!.drawImage(drawn, 0, 0, canvas.width, canvas.height);
  }

  private resize(): void {
    const { nativeElement: canvas } = this.canvas();
    const width = canvas.parentElement!.clientWidth;
    const height = Math.floor(width * this.ratio());
    const pad = this.pad();
    // Nothing to do while it is hidden, or when only the height of its place has changed.
    if (!pad || !width || (width === canvas.width && height === canvas.height)) return;
    canvas.width = width;
    canvas.height = height;
    pad.clear();
    [pad.minWidth, pad.maxWidth] = penOf(width);
    this.draw();
  }
}
