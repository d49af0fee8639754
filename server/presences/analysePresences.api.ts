import type { Analyse, Comptage } from '#domain/rules/analysePresences';
import { activer, archiveOf, detailArchive, settingsOf, supprimer } from './archiveAnalyse.ts';
import { analysePdf } from './analysePresences.report.ts';
import { analyser, detailler, type Vue } from './analysePresences.ts';
import { api, check, day, droit, refuse } from '../api.ts';
import { declarer, type Declaration } from './educatricesParHeure.ts';
import { monday } from '../time.ts';

const counting = {
  installationId: 'integer',
  modeInstallation: 'integer?',
  modeGroupeAge: 'integer?',
  intervalMinute: 'integer?',
  debutRounding: 'integer?',
  finRounding: 'integer?',
} as const;
const view = { byGroupeAge: 'boolean', byGroupe: 'boolean' } as const;

/** Attendance by time slot against the educators that the law asks for. */
export default api((staff) => {
  const app = staff.for(droit.bureau);

  app.get('/api/presence/analyse', ({ db, query }) => {
    const { date, ...given } = check(query, { ...view, date: 'date' });
    return analyser(db, semaineOf(query, date), vueOf(given));
  });

  app.get('/api/presence/analyse_detail', ({ db, query }) => {
    const { selectedModeAffichage, groupeId, minutes, date } = check(query, {
      selectedModeAffichage: 'integer',
      groupeId: 'text',
      minutes: 'integer',
      date: 'date',
    });
    const vue = (['sommaire', 'ages', 'groupes'] as const)[selectedModeAffichage] ?? 'sommaire';
    const demande = { ...semaineOf(query, date), debut: day(0, date), fin: day(0, date) };
    return detailler(db, demande, minutes, { vue, groupe: groupeId });
  });

  app.get('/api/presence/analyse_report', ({ db, query, reply }) => {
    const { date, ...given } = check(query, { ...view, date: 'date' });
    const demande = semaineOf(query, date);
    const nom = db.one('installation', { id: demande.installationId })?.nom ?? '';
    reply.type('application/pdf').header('x-filename', `Analyse-${date.slice(0, 10)}.pdf`);
    return analysePdf(
      analyser(db, demande, vueOf(given)),
      `${nom}, semaine du ${demande.debut.slice(0, 10)}`,
    );
  });

  app.post('/api/presence/create_presence_educatrice_requise', ({ db, body }) => {
    const { mode, modeAuto, interval, steps, ...given } = check(body, {
      installationId: 'integer',
      mode: 'text',
      modeAuto: 'text?',
      interval: 'integer',
      weekend: 'boolean',
      steps: [{ minute: 'integer?', count: 'integer' }],
    });
    if (interval !== 5 && interval !== 15) refuse("L'intervalle est de 5 ou de 15 minutes.");
    const etapes = steps.flatMap(({ minute, count }) => (minute === null ? [] : { minute, count }));
    if (etapes.some(({ count }) => count < 0 || count > 30)) refuse("Le nombre d'éducatrices va de 0 à 30.");
    const automatic: Declaration['source'] = modeAuto === 'horaire' ? 'horaire' : 'presence';
    declarer(db, { ...given, interval, source: mode === 'MANUAL' ? etapes : automatic });
    return true;
  });

  app.get('/api/presence/archive_settings', ({ db, query }) => settingsOf(db, installationOf(query)));
  app.get('/api/presence/analyse_archive', ({ db, query }) => {
    const none: Analyse = { Regroupements: [], startMinutes: 420, endMinutes: 1080 };
    return archiveOf(db, installationOf(query)).analyse ?? none;
  });
  app.get('/api/presence/analyse_detail_archive', ({ db, query }) => {
    const { date, minutes } = check(query, { date: 'date', minutes: 'integer' });
    return detailArchive(db, installationOf(query), date, minutes);
  });
  app.post('/api/presence/activate_analyse', ({ db, body }) => {
    const { installationId, ...reglages } = check(body, {
      installationId: 'integer',
      dateCompilation: 'date',
      cibleSemaine: 'integer',
      modeEducatrice: 'integer',
      dossierPuce: 'integer',
      groupeAge: 'integer',
      minute: 'integer',
      debutRounding: 'integer',
      finRounding: 'integer',
    });
    if (reglages.minute !== 5 && reglages.minute !== 15) refuse("L'intervalle est de 5 ou de 15 minutes.");
    activer(db, installationId, reglages);
    return true;
  });
  app.post('/api/presence/delete_analyse', ({ db, body }) => {
    supprimer(db, installationOf(body));
    return true;
  });
});

const installationOf = (input: unknown): number => check(input, { installationId: 'integer' }).installationId;

const vueOf = ({ byGroupeAge, byGroupe }: { byGroupeAge: boolean; byGroupe: boolean }): Vue =>
  byGroupe ? 'groupes' : byGroupeAge ? 'ages' : 'sommaire';

function semaineOf(query: unknown, date: string) {
  const { installationId, ...given } = check(query, counting);
  const comptage: Comptage = {
    modeInstallation: given.modeInstallation ?? 0,
    modeGroupeAge: given.modeGroupeAge ?? 0,
    intervalMinute: given.intervalMinute === 5 ? 5 : 15,
    debutRounding: given.debutRounding ?? 0,
    finRounding: given.finRounding ?? 0,
  };
  const debut = monday(date);
  return { installationId, debut, fin: day(6, debut), comptage };
}
