import type { Analyse } from '#domain/rules/analysePresences';
import { Paper } from '../paper/paper.ts';

/** A table for each group of rows: the hours go down, the days across. */
export function analysePdf({ Regroupements }: Analyse, subtitle: string): Promise<Buffer> {
  const paper = new Paper().title('Analyse des présences', subtitle);
  for (const { Id, Description, Days } of Regroupements) {
    const cell = ({ Presence, Requise }: (typeof Days)[number]['Times'][number]) =>
      Id === 'EDUC' ? Presence : `${Presence} (${Requise})`;
    const head = ['Heure', ...Days.map((one) => `${one.DayDesc} ${one.Date.slice(8, 10)}`)];
    const rows = (Days[0]?.Times ?? []).map(({ TimeDesc }, i) => [
      TimeDesc,
      ...Days.map(({ Times }) => cell(Times[i]!)),
    ]);
    paper.heading(Id === 'EDUC' ? Description : `${Description} (éducatrices requises)`).table(head, rows);
  }
  return paper.printed();
}
