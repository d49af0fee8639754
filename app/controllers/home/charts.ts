import type { Chart, ChartConfiguration } from 'chart.js';
import type { SeriesFigure, Slice } from '../../services/serviceChart.ts';

const blue = '#049EC2';
const green = '#8dc73f';
const weekdays = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi'];
const zeros = weekdays.map(() => 0);

export type Figure = Pick<SeriesFigure, 'categorieAxis' | 'value'>;

/** What the charts show until the server has told their figures. */
export const placeholders = {
  occupation: {
    categorieAxis: weekdays,
    value: [
      { name: 'Occup.', type: 'area', color: '#d4d4d4', data: zeros },
      { name: 'Moyenne', type: 'area', color: green, data: zeros },
      { name: 'En cours', type: 'area', color: blue, data: zeros },
      {
        name: "Minimum d'occupation requis",
        type: 'line',
        color: blue,
        visibleInLegend: false,
        data: zeros,
      },
    ],
  },
  longDays: {
    categorieAxis: weekdays,
    value: [
      { name: '+10h', color: green, data: zeros },
      { name: '+fermeture', color: blue, data: zeros },
    ],
  },
  replacements: { categorieAxis: weekdays, value: [{ name: 'Remplacement', color: blue, data: zeros }] },
  loading: [{ category: 'Chargement en cours', value: 1, color: '#c0e7f0' }],
  nobody: [{ category: 'Aucun enfant', value: 1, color: '#d4d4d4' }],
} satisfies Record<string, Figure | readonly Slice[]>;

const labels = { usePointStyle: true, boxHeight: 8, padding: 14 };

type Place = { x: number; y: number; size?: number; align?: CanvasTextAlign };

/** Writes on a chart, in its own letters; they can be read on any colour. */
function write({ ctx }: Chart, text: string, { x, y, size = 13, align = 'center' }: Place) {
  ctx.save();
  ctx.font = `600 ${size}px ${getComputedStyle(ctx.canvas).fontFamily}`;
  Object.assign(ctx, { textAlign: align, textBaseline: 'middle', lineJoin: 'round', lineWidth: 4 });
  ctx.strokeStyle = 'white';
  ctx.strokeText(text, x, y);
  ctx.fillStyle = '#1b1c1c';
  ctx.fillText(text, x, y);
  ctx.restore();
}

/** Lines that the legend leaves out are named at their end: below, unless the names of the days stand there. */
const namedLines = {
  id: 'namedLines',
  afterDatasetsDraw: (chart: Chart) => {
    for (const [i, { borderDash, label = '' }] of (chart.data.datasets as LineSet[]).entries()) {
      const end = chart.getDatasetMeta(i).data.at(-1);
      if (!borderDash || !end) continue;
      const side = end.y + 20 < chart.chartArea.bottom ? 1 : -1;
      write(chart, label, { x: end.x, y: end.y + 13 * side, align: 'right' });
    }
  },
};
type LineSet = ChartConfiguration<'line'>['data']['datasets'][number];

/** What a ring is about stands in its middle. */
const middle = {
  id: 'middle',
  afterDatasetsDraw: (chart: Chart) => {
    const [arc] = chart.getDatasetMeta(0).data;
    if (arc) write(chart, chart.data.datasets[0]?.label ?? '', { x: arc.x, y: arc.y, size: 26 });
  },
};

/** Series over the days of the week: areas and lines, or columns. */
export function seriesChart(figure: Figure, type: 'line' | 'bar'): ChartConfiguration {
  const hidden = figure.value.filter(({ visibleInLegend }) => visibleInLegend === false);
  return {
    type,
    data: {
      labels: [...figure.categorieAxis],
      datasets: figure.value.map(({ name, color, data, type: kind }, i) => ({
        label: name,
        data: [...data],
        borderColor: color,
        backgroundColor: kind === 'area' ? `${color}66` : color,
        fill: kind === 'area' ? 'origin' : false,
        borderDash: kind === 'line' ? [6, 4] : undefined,
        // Later series lie on top.
        order: -i,
        maxBarThickness: 36,
      })),
    },
    plugins: [namedLines],
    options: {
      interaction: { mode: 'index', intersect: false },
      elements: {
        line: { cubicInterpolationMode: 'monotone', borderWidth: 2 },
        point: { radius: 0, hitRadius: 20 },
      },
      scales: {
        x: { grid: { display: false } },
        y: { beginAtZero: true, border: { display: false }, ticks: { precision: 0 }, suggestedMax: 4 },
      },
      plugins: {
        legend: {
          position: 'bottom',
          labels: {
            ...labels,
            filter: ({ text }) => !hidden.some(({ name }) => name === text),
            sort: (a, b) => a.datasetIndex! - b.datasetIndex!,
          },
        },
      },
    },
  };
}

/** Whether the server has told of a single case. */
export const hasCases = ({ value }: Figure): boolean => value.some(({ data }) => data.some(Boolean));

/** Of all children, how many are there; else how many it counts. */
export function middleOf(slices: readonly Slice[]): string {
  const sum = slices.reduce((all, { value }) => all + value, 0);
  const presents = slices.find(({ category }) => category.startsWith('Présents'));
  return presents ? `${presents.value} / ${sum}` : String(sum);
}

/** `text` stands in the middle of the ring. */
export const ringChart = (slices: readonly Slice[], text: string): ChartConfiguration<'doughnut'> => ({
  type: 'doughnut',
  data: {
    labels: slices.map(({ category }) => category),
    datasets: [
      {
        label: text,
        data: slices.map(({ value }) => value),
        backgroundColor: slices.map(({ color }) => color),
        borderColor: 'white',
        borderWidth: slices.length > 1 ? 1 : 0,
      },
    ],
  },
  plugins: [middle],
  options: {
    cutout: '70%',
    plugins: {
      legend: { position: 'bottom', labels },
      tooltip: { callbacks: { label: ({ label }) => label } },
    },
  },
});
