import { codeJour, typeCode } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estOuvert } from '#domain/rules/sondages';
import { jour } from '../french.ts';
import { parentsOf } from '../personnes/parents.ts';
import { estAuxParents } from '../presences/joursPlanifies.ts';
import { isParent } from '../session.ts';
import { day, rules } from '../rules.ts';

/** Nobody closes the house from home, nor gives a child the place of another. */
const ofTheHouse: readonly number[] = [codeJour.ferie, codeJour.remplacement];

/** Its stars; none are 0 or nothing. */
const etoilesJournal = [
  'activite_exterieur',
  'alimentation',
  'humeur',
  'interaction',
  'participation',
  'selle',
  'sommeil',
] as const;

/** An apostrophe or a hyphen that was missing makes no second word. */
const wordsOf = ({ note }: Row<'journal'>): number => note?.match(/[\p{L}\d][\p{L}\d'’-]*/gu)?.length ?? 0;

/** Something was added; whoever corrects a comma tells parents nothing new. */
const isCompleted = (row: Row<'journal'>, old: Row<'journal'>): boolean =>
  wordsOf(row) > wordsOf(old) || etoilesJournal.some((field) => row[field] && !old[field]);

/** Parents plan their child's days to come; a code that stands is theirs to change only while a survey asks about it. */
export default rules((on) => {
  // A journal that has been sent opens from the parents' phones. What is added to it later they would not look for.
  on.saved('journal', ({ db, row, old, state, outbox, user }) => {
    if (state === 'Deleted' || row.fait !== 1 || !row.personne_id) return;
    const isSent = old?.fait === 1;
    if (isSent && !isCompleted(row, old)) return;
    const { prenom, nom } = db.one('personne', { id: row.personne_id }) ?? {};
    const addresses = new Set(parentsOf(db, [row.personne_id]).flatMap(({ usager }) => usager || []));
    if (user && !isSent && !addresses.size) {
      // It can be sent once there is somebody to read it.
      db.save('journal', { id: row.id, fait: 0 });
      db.notices.add(
        `Aucun parent de ${prenom ?? nom} n'a d'adresse courriel : le journal est enregistré, mais n'est envoyé à personne.`,
      );
      return;
    }
    const notice = {
      action: 'show_post',
      wall_post_id: String(row.id),
      body: `Journal de bord${isSent ? ' complété' : ''} : ${prenom ?? nom}`,
    };
    for (const address of addresses) outbox.send('push', address, notice);
  });

  // A page may have been open since before the last day.
  on.saved('horaire_sondage_reponse', ({ row, db, user, refuse }) => {
    if (!user || !isParent(user)) return;
    if (row.parent_id !== user.personneId) refuse('Chaque parent répond pour lui-même.');
    const survey = db.one('horaire_sondage', { id: row.horaire_sondage_id });
    const now = new Date();
    if (survey && estOuvert(survey, now)) return;
    const ouverture = survey?.debut_inscription;
    if (ouverture && new Date(ouverture) > now)
      refuse(`Vous pourrez répondre à ce sondage à partir du ${jour(ouverture)}.`);
    refuse('Ce sondage est terminé. Communiquez avec le service de garde.');
  });

  on.saved('enfant_modif', ({ row, user, refuse }) => {
    if (user && isParent(user) && row.usager?.toLowerCase() !== user.email)
      refuse("L'historique dit qui a fait chaque changement : ce nom n'est pas le vôtre.");
  });

  on.saved('horaire', ({ row, old, state, db, user, refuse }) => {
    if (!user || !isParent(user)) return;
    const date = row.start_time ?? refuse('Il manque la date de la journée.', 'start_time');
    if (date < day() || (old?.start_time && old.start_time < day())) {
      refuse('Aucune modification ne peut être effectuée pour une journée passée.');
    }
    const { horairecode_id: id } = row;
    const isChosen = state !== 'Deleted' && !!id && id !== old?.horairecode_id;
    if (isChosen && (ofTheHouse.includes(id) || !db.one('horairecode', { id, type: typeCode.enfant })))
      refuse('Ce code est inscrit par le service de garde.', 'horairecode_id');
    const isCodeGone = !!old && (state === 'Deleted' || id !== old.horairecode_id);
    if (isCodeGone && old.horairecode_id === codeJour.ferie)
      refuse('Ce jour férié est inscrit par le service de garde.');
    if (state === 'Deleted' && row.description)
      refuse(
        'Le service de garde a laissé une note à cette journée. Actualisez la page, puis essayez de nouveau.',
      );
    const isNoteAlone =
      state === 'Modified' && old?.horairecode_id === row.horairecode_id && old.start_time === date;
    if (old && !isNoteAlone && !estAuxParents(db, { ...old, start_time: date }))
      refuse('Ce code ne peut plus être changé ici. Communiquez avec le service de garde.');
  });
});
