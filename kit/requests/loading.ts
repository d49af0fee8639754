export type Overlay = 'none' | 'loading' | 'problem';

/** Which calls take long or are tried again, and so what one overlay tells the user. */
export class Loading {
  private readonly long = new Set<object>();
  private readonly retrying = new Set<object>();
  private hidden = false;
  private shown: Overlay = 'none';
  private readonly show: (now: Overlay, before: Overlay) => void;
  private readonly joins: boolean;

  /** `joins`: a call that starts while the overlay shows counts as slow at once. */
  constructor(show: (now: Overlay, before: Overlay) => void, joins = false) {
    this.show = show;
    this.joins = joins;
  }

  /** Nothing shows while a dialog has taken over. */
  hide(hidden: boolean): void {
    this.hidden = hidden;
    this.refresh();
  }

  follow(): CallProgress {
    const call = {};
    let timer: ReturnType<typeof setTimeout> | undefined;
    const leave = () => {
      clearTimeout(timer);
      this.long.delete(call);
      this.retrying.delete(call);
    };
    return {
      slowAfter: (delay) => {
        if (delay < 0 || timer !== undefined) return;
        const slow = () => {
          this.long.add(call);
          this.refresh();
        };
        timer = setTimeout(slow, this.joins && this.shown !== 'none' ? 0 : delay);
      },
      retry: () => {
        leave();
        this.retrying.add(call);
        this.refresh();
      },
      end: () => {
        leave();
        this.refresh();
      },
    };
  }

  private refresh(): void {
    const before = this.shown;
    if (this.hidden) this.shown = 'none';
    else this.shown = this.retrying.size ? 'problem' : this.long.size ? 'loading' : 'none';
    if (this.shown !== before) this.show(this.shown, before);
  }
}

interface CallProgress {
  /** Milliseconds until the call counts as slow; -1: never. Holds from the first try on. */
  slowAfter(delay: number): void;
  retry(): void;
  end(): void;
}
