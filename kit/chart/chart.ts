import { Component, DestroyRef, ElementRef, effect, inject, input, viewChild } from '@angular/core';
import type { Chart, ChartConfiguration } from 'chart.js';

/** `<app-chart [chart]="occupation()" label="Occupation" />`: fills its host and follows its size and its data. */
@Component({
  selector: 'app-chart',
  template: '<canvas #canvas role="img" [attr.aria-label]="label()"></canvas>',
  styles: `
    :host {
      display: block;
      position: relative;
      min-width: 0;
    }
  `,
})
export class ChartView {
  readonly chart = input.required<ChartConfiguration>();
  /** What the chart shows, for those who don't see it. */
  readonly label = input.required<string>();
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  constructor() {
    const library = import('./library.ts');
    let drawn: Chart | undefined;
    let shown = '';
    const draw = async ({ type, data, options, plugins }: ChartConfiguration, canvas: HTMLCanvasElement) => {
      const { Chart } = await library;
      if (!canvas.isConnected) return;
      if (drawn) {
        const isSame = JSON.stringify(data) === shown;
        shown = JSON.stringify(data);
        return isSame ? undefined : change(drawn, data);
      }
      shown = JSON.stringify(data);
      const { fontFamily, color } = getComputedStyle(canvas);
      Object.assign(Chart.defaults.font, { family: fontFamily, size: 13 });
      Chart.defaults.color = color;
      drawn = new Chart(canvas, { type, data, plugins, options: { maintainAspectRatio: false, ...options } });
    };
    effect(() => void draw(this.chart(), this.canvas().nativeElement));
    inject(DestroyRef).onDestroy(() => {
      // It would draw itself once more, as small as nothing, when its canvas goes.
      drawn?.unbindEvents();
      // The next screen comes first.
      setTimeout(() => drawn?.destroy());
    });
  }
}

/** Bars and slices grow or shrink from where they are: only new ones begin at zero. */
function change(chart: Chart, { labels, datasets }: ChartConfiguration['data']): void {
  chart.data.labels = labels;
  const known = chart.data.datasets;
  chart.data.datasets = datasets.map((set, i) => (known[i] ? Object.assign(known[i], set) : set));
  chart.update();
}
