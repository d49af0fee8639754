import { writeTime } from '#kit/fields/write';
import { html } from '#kit/markup/markup';
import type { ConfirmDialog } from '../../../common/confirmDialog.ts';
import type { Jour } from './feuille.ts';

/** Tells what was planned for a day, or what the badge told of it. Nothing of an empty day. */
export async function showJournee(
  dialog: ConfirmDialog,
  { date, horaires, puces }: Pick<Jour, 'date' | 'horaires' | 'puces'>,
  kind: 'horaires' | 'puces',
  withCodes = false,
): Promise<void> {
  const rows =
    kind === 'horaires'
      ? horaires.map(({ debut, fin, horairecode }) => ({ debut, fin, code: horairecode?.code }))
      : puces.map(({ start_time, end_time }) => ({ debut: start_time, fin: end_time, code: null }));
  const begun = rows.filter(({ debut }) => debut);
  if (!begun.length) return;
  const title = `${kind === 'horaires' ? 'Horaire' : 'Présence'} - ${date}`;
  const texts = begun.map(
    ({ debut, fin, code }) =>
      html`<br />${withCodes && code ? `${code} ` : ''}${writeTime(debut)}${fin ? ` - ${writeTime(fin)}` : ''}`,
  );
  await dialog.show({ message: html`<b>${title}</b>${texts}`, okLabel: 'OK' });
}
