import type { ChartConfiguration } from 'chart.js';
import type { SeriesFigure, Slice } from '../../services/serviceChart.ts';

const blue = '#049EC2';
const green = '#8dc73f';
const weekdays = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi'];
const zeros = weekdays.map(() => 0);

type Figure = Pick<SeriesFigure, 'categorieAxis' | 'value'>;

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

export const pieChart = (slices: readonly Slice[]): ChartConfiguration => ({
  type: 'pie',
  data: {
    labels: slices.map(({ category }) => category),
    datasets: [
      {
        data: slices.map(({ value }) => value),
        backgroundColor: slices.map(({ color }) => color),
        borderColor: 'white',
        borderWidth: slices.length > 1 ? 1 : 0,
      },
    ],
  },
  options: {
    plugins: {
      legend: { position: 'bottom', labels },
      tooltip: { callbacks: { label: ({ label }) => label } },
    },
  },
});
