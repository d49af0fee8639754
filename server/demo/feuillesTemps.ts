import { typeCode } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { clients } from '../accounts/clients.ts';
import { at, day, demo, monday, type Demo } from '../demo.ts';
import { quartsOf, type Quart } from '../horaires/quarts.ts';

/** How far a timesheet has come. */
type State = 'empty' | 'started' | 'submitted' | 'approved' | 'exported';
const states: readonly State[] = [
  'approved',
  'submitted',
  'approved',
  'submitted',
  'started',
  'approved',
  'empty',
];

/** Timesheets of the last pay periods, and the hour banks that they feed. */
export default demo(40_000, (d, db) => {
  if (d.client !== 'cpe') return;
  const bc_id = clients[d.client].id;
  const code = (code: string) => d.one('horairecode', { code, bc_id })!.id;
  const [overtime, taken] = (
    [
      ['TS', 'Temps supplémentaire', typeCode.travail, '#FF1F6F78'],
      ['RT', 'Reprise de temps', typeCode.absence, '#FF8C6BB1'],
    ] as const
  ).map(
    ([letters, description, type, color]) =>
      d.add('horairecode', {
        code: letters,
        description,
        type,
        color,
        font_color: '#FFFFFFFF',
        bc_id,
        remplace: type,
        dispo: 0,
        defaut_presence: 0,
        transfert_ft: true,
      }).id,
  );
  const thisWeek = monday();
  const [current, last, earlier] = [day(-1, thisWeek), day(-15, thisWeek), day(-29, thisWeek)];

  const banques = [
    {
      description: 'Temps accumulé',
      minimum: 0,
      maximum: 35,
      solde: 240,
      codes: [
        [overtime, 1, 1.5],
        [taken, -1, 1],
      ],
    },
    { description: 'Maladie', minimum: 0, maximum: 100, solde: 80 * 60, codes: [[code('MA'), -1, 1]] },
    { description: 'Vacances', minimum: 0, maximum: 200, solde: 160 * 60, codes: [[code('VA'), -1, 1]] },
  ] as const;
  const soldes = banques.map(({ codes, solde, ...banque }) => {
    const { id: banque_id } = d.add('banque', { ...banque, bc_id });
    for (const [horairecode_id, type, multiple] of codes) {
      d.add('banque_calcul', { banque_id, horairecode_id, type, multiple, date_debut: day(-365, thisWeek) });
    }
    return { banque_id, solde };
  });

  const quarts = Map.groupBy(quartsOf(db, earlier, day()), ({ personne_id }) => personne_id);
  for (const [i, [personne_id, own]] of [...quarts].entries()) {
    for (const solde of soldes) d.add('educatrice_banque', { ...solde, personne_id, date_solde: last });
    const fill = (start: string, end: string, state: State) =>
      addTimesheet(
        d,
        own.filter(({ start_time }) => start_time! >= start && start_time! <= end),
        { state, start, end, overtime: overtime! },
      );
    fill(earlier, day(-1, last), 'exported');
    fill(last, day(-1, current), states[i % states.length]!);
    if (i % 3 === 0) fill(current, day(-1), 'started');
  }
});

function addTimesheet(
  d: Demo,
  quarts: readonly Quart[],
  { state, start, end, overtime }: { state: State; start: string; end: string; overtime: number },
) {
  if (state === 'empty' || !quarts.length) return;
  const isSubmitted = state !== 'started';
  const working = d.all('horairecode', { type: typeCode.travail }).map(({ id }) => id);
  const rows = quarts.flatMap((quart): Partial<Row<'presence_ft'>>[] => {
    const row = {
      personne_id: quart.personne_id,
      bc_id: quart.bc_id,
      installation_id: quart.installation_id,
      fonction_id: quart.fonction_id,
      horairecode_id: quart.horairecode_id,
      start_time: day(0, quart.start_time!),
      debut: quart.debut,
      fin: quart.fin,
      pause_non_remu: quart.pause,
      statut: 1,
      approuve_employe: isSubmitted,
      imported: true,
    };
    if (!working.includes(quart.horairecode_id) || d.random() > 0.06) return [row];
    const until = at(quart.fin!, '19:00');
    const more = {
      debut: quart.fin,
      fin: until,
      pause_non_remu: 0,
      horairecode_id: overtime,
      imported: false,
    };
    return [row, { ...row, ...more, note_employe: 'Réunion de parents' }];
  });
  for (const row of rows) {
    d.add('presence_ft', { ...row, type_ft: 1 });
    if (!isSubmitted) continue;
    const approuve_cpe = state !== 'submitted';
    d.add('presence_ft', {
      ...row,
      type_ft: 0,
      approuve_cpe,
      export: state === 'exported' ? 2 : 0,
    });
  }
  if (isSubmitted) {
    d.add('presence_ft_approbation', {
      personne_id: quarts[0]!.personne_id,
      date_debut: start,
      date_fin: end,
    });
  }
}
