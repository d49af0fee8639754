import { inject } from '@angular/core';
import { codeJour, exportation } from '#domain/entities/codes';
import type { Entity, StoredOf, TypeName } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { type GroupePresence, presenceEnfant } from '#domain/rules/presenceEnfant';
import { timeAfter, timeNow } from '#kit/timing/clock';
import { today } from '#kit/timing/house';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Personne = Pick<Entity<'personne'>, 'id' | 'bc_id' | 'mf_id'>;
type Entente = Entity<'C_current_contrat_service'>;
type Loaded<N extends TypeName> = Promise<Entity<N>[]>;

interface Place {
  readonly personne: Personne | null;
  /** The group that the child moves to, */
  readonly mf_id?: string | null;
  /** or the place. */
  readonly lieu_id?: number | null;
  readonly service_id: number | null;
}

const absent = 2;

/** Attendance: one record for a person's period of a day, and everything that happens around it. */
export class PresenceHistoRepository {
  readonly base = new AbstractRepository('presence_histo', { order: 'start_time' });
  private readonly contrats = new AbstractRepository('C_current_contrat_service');
  private readonly contratDetails = new AbstractRepository('C_current_contrat_detail_service');
  private readonly groupes = new AbstractRepository('milieu_familial');
  private readonly security = inject(Security);
  private readonly details = new AbstractRepository('C_current_presence_histo_detail', { order: 'heure' });
  private readonly employes = new AbstractRepository('C_employe_installation');
  readonly lieux = new AbstractRepository('presence_lieu');
  private readonly departs = new AbstractRepository('presence_depart_personne');
  readonly avis = new AbstractRepository('presence_arrivee_depart');
  private readonly avisStatuts = new AbstractRepository('presence_arrivee_depart_status');
  private readonly avisActions = new AbstractRepository('presence_arrivee_depart_action');
  readonly avisLus = new AbstractRepository('presence_arrivee_depart_notification');
  private readonly questionnaires = new AbstractRepository('covid_questionnaire');
  private readonly questions = new AbstractRepository('covid_questionnaire_question');
  private readonly requises = new AbstractRepository('presence_educatrice_requise');
  private readonly modifs = new AbstractRepository('presence_modif', { order: 'date_modif' });
  private readonly modifTypes = new AbstractRepository('presence_modif_type');

  /** A day record, which begins as an absence of today. */
  create(
    personne?: Personne | null,
    installation_id: number | null = null,
    values?: Partial<StoredOf<'presence_histo'>>,
  ): Entity<'presence_histo'> {
    return this.base.createInOrder({
      ...values,
      ...(personne && {
        personne_id: personne.id,
        bc_id: personne.bc_id,
        mf_id: personne.mf_id,
        installation_id,
      }),
      start_time: today(),
      statut: absent,
      horairecode_id: codeJour.absence,
      date_load: new Date(timeNow()),
      imported: exportation.non,
    });
  }

  /** Who of each group is there, who is away and who is still expected. */
  getPresenceEnfant<G extends { readonly id: string | null }>(day: {
    readonly groupes: readonly G[];
    /** Types of persons: -1 children, 2 employees. */
    readonly types: readonly number[];
    readonly ententes: readonly Entente[];
    readonly presences: readonly Entity<'presence_histo'>[];
  }): GroupePresence<G, Entity<'presence_histo'>, Entente>[] {
    return presenceEnfant(day);
  }

  /** The agreements by which children are expected today. */
  getAllContrat(query?: RemoteQuery<'C_current_contrat_service'>): Loaded<'C_current_contrat_service'> {
    return this.contrats.getAll(query);
  }

  /** The periods, groups and kinds of today's expected attendance. */
  getAllContratDetail(
    query?: RemoteQuery<'C_current_contrat_detail_service'>,
  ): Loaded<'C_current_contrat_detail_service'> {
    return this.contratDetails.getAll(query);
  }

  /**
   * Whom another home has today, by agreement or brought there, a provider neither awaits nor writes about. She knows her
   * own home alone; agents don't find homes that were closed either, and await their children all the same.
   */
  isWithOthers(personne_id: string | null): boolean {
    if (!this.security.isProvider()) return false;
    const moves = this.lieux.getAllLocalSync({
      predicate: { personne_id, debut: { ge: today() } },
      order: 'debut, id',
    });
    const { mf_id } =
      moves.at(-1) ??
      this.contratDetails.getFirstLocal({ predicate: { personne_id, mf_id: { ne: null } } }) ??
      {};
    return !!mf_id && !this.groupes.getLocalById(mf_id);
  }

  getAllPresenceHistoDetail(
    query?: RemoteQuery<'C_current_presence_histo_detail'>,
  ): Loaded<'C_current_presence_histo_detail'> {
    return this.details.getAll(query);
  }

  /** Who works in which installation. */
  getAllEmployeInstallations(
    query?: RemoteQuery<'C_employe_installation'>,
  ): Loaded<'C_employe_installation'> {
    return this.employes.getAll(query);
  }

  /** Today's moves of children to other groups and places. */
  getPresenceLieu(query?: RemoteQuery<'presence_lieu'>): Loaded<'presence_lieu'> {
    return this.lieux.getAll(query);
  }

  /** The moves from one day to another, both as `YYYY-MM-DD`. */
  getPresenceLieuWithRangeDate(startDate: string, endDate: string): Loaded<'presence_lieu'> {
    const covers = { date: between(startDate, endDate) };
    return this.lieux.getAll({ forceRemote: true, parameters: { startDate, endDate }, covers });
  }

  createPresenceLieu(place: Place): Entity<'presence_lieu'> {
    const last = this.lieux.getAllLocalSync({
      predicate: { personne_id: place.personne?.id ?? null },
      order: 'debut',
    });
    const debut = timeAfter(last.at(-1)?.debut);
    return this.createPresenceLieuFinal({ ...place, date: today(), debut });
  }

  createPresenceLieuFinal({
    personne,
    mf_id,
    lieu_id,
    ...values
  }: Place & { readonly date: Date; readonly debut: Date; readonly id?: number }): Entity<'presence_lieu'> {
    return this.lieux.create({
      ...values,
      ...(personne && { personne_id: personne.id, bc_id: personne.bc_id }),
      mf_id: mf_id || null,
      lieu_id: lieu_id || null,
    });
  }

  /** Who picked today's children up. */
  getAllPresenceDepartPersonne(
    query?: RemoteQuery<'presence_depart_personne'>,
  ): Loaded<'presence_depart_personne'> {
    return this.departs.getAll(query);
  }

  /** Who picked the children up from one day to another, both as `YYYY-MM-DD`. */
  getAllPresenceDepartPersonneWithRangeDate(
    startDate: string,
    endDate: string,
    forceRemote = false,
  ): Loaded<'presence_depart_personne'> {
    const covers = { pickup_time: between(startDate, endDate) };
    return this.departs.getAll({ forceRemote, parameters: { startDate, endDate }, covers });
  }

  /** Who leaves with the child now: someone of its file, or a name typed in `personne_autre` with the type 0. */
  createPresenceDepartPersonne(
    enfant: Personne,
    values: Pick<StoredOf<'presence_depart_personne'>, 'service_id' | 'mf_id' | 'personne_pickup_type_id'> &
      Partial<
        Pick<StoredOf<'presence_depart_personne'>, 'personne_pickup_id' | 'personne_autre' | 'note' | 'geste'>
      >,
  ): Entity<'presence_depart_personne'> {
    return this.departs.create({
      ...values,
      personne_id: enfant.id,
      bc_id: enfant.bc_id,
      pickup_time: new Date(timeNow()),
    });
  }

  /** Parents' announcements of today, with what belongs to them; `groupeId` is `all` for every group. */
  async getAllPresenceArriveeDepart({
    forceRemote,
    ...parameters
  }: {
    readonly forceRemote?: boolean;
    readonly installationId: number | null;
    readonly groupeId: string;
  }): Loaded<'presence_arrivee_depart'> {
    await Promise.all([
      this.avis.getAll({ forceRemote, parameters }),
      this.avisStatuts.getAll({ forceRemote }),
      this.avisLus.getAll({ forceRemote }),
      this.avisActions.getAll({ forceRemote }),
    ]);
    return this.avis.getAllLocalSync();
  }

  createPresenceArriveeDepart(
    values?: Partial<StoredOf<'presence_arrivee_depart'>>,
  ): Entity<'presence_arrivee_depart'> {
    return this.avis.create(values);
  }

  /** When a user has read an announcement. */
  getAllPresenceArriveeDepartNotificationLocalSync(
    presence_arrivee_depart_id: number,
    personne_id: string,
  ): Entity<'presence_arrivee_depart_notification'>[] {
    return this.avisLus.getAllLocalSync({ predicate: { presence_arrivee_depart_id, personne_id } });
  }

  createPresenceArriveeDepartNotification(
    values?: Partial<StoredOf<'presence_arrivee_depart_notification'>>,
  ): Entity<'presence_arrivee_depart_notification'> {
    return this.avisLus.create(values);
  }

  /** Health declarations of today. */
  getAllQuestionnaires(query?: RemoteQuery<'covid_questionnaire'>): Loaded<'covid_questionnaire'> {
    return this.questionnaires.getAll(query);
  }

  getAllQuestionnaireQuestions(
    query?: RemoteQuery<'covid_questionnaire_question'>,
  ): Loaded<'covid_questionnaire_question'> {
    return this.questions.getAll(query);
  }

  /** The question behind an answer's field. */
  getQuestionTitleLocalSync(columnName: string): Entity<'covid_questionnaire_question'>[] {
    return this.questions.getAllLocalSync({ predicate: { id: columnName } });
  }

  /** A declaration in which every answer is still no. */
  createQuestionnaire(personne: Personne, personne_formulaire_id: string): Entity<'covid_questionnaire'> {
    return this.questionnaires.create({
      ...noAnswers,
      personne_id: personne.id,
      bc_id: personne.bc_id,
      date: new Date(timeNow()),
      personne_formulaire_id,
    });
  }

  /** How many educators each time of the week asks for, in every installation. */
  getAllEducatriceRequise(
    query?: RemoteQuery<'presence_educatrice_requise'>,
  ): Loaded<'presence_educatrice_requise'> {
    const expands = 'presence_educatrice_requise_day.presence_educatrice_requise_heure';
    return this.requises.getAll({ expands, ...query });
  }

  /** The setting of an installation, or the first of all. */
  getAllEducatriceRequiseLocalSync(
    installation_id?: number | null,
  ): Entity<'presence_educatrice_requise'> | null {
    return this.requises.getFirstLocal({ predicate: installation_id ? { installation_id } : undefined });
  }

  /** Who changed today's attendance, when and how. */
  getAllPresenceModif(query?: RemoteQuery<'presence_modif'>): Loaded<'presence_modif'> {
    return this.modifs.getAll(query);
  }

  getAllPresenceModifType(query?: RemoteQuery<'presence_modif_type'>): Loaded<'presence_modif_type'> {
    return this.modifTypes.getAll(query);
  }

  createPresenceModif(
    personne: Personne,
    values: Pick<StoredOf<'presence_modif'>, 'usager' | 'heure' | 'presence_modif_type_id'>,
  ): Entity<'presence_modif'> {
    return this.modifs.create({
      ...values,
      personne_id: personne.id,
      bc_id: personne.bc_id,
      date_modif: new Date(timeNow()),
    });
  }
}

/** Both days included. */
const between = (startDate: string, endDate: string) => ({
  ge: new Date(`${startDate}T00:00`),
  lt: plusDays(`${endDate}T00:00`, 1),
});

const noAnswers = {
  symptome: false,
  temperature: false,
  attente_test: false,
  test_positif: false,
  lettre_sante_publique: false,
  voyage: false,
  medicament_temperature: false,
  question_1: false,
  question_2: false,
  question_3: false,
  question_4: false,
  question_5: false,
  question_6: false,
  question_7: false,
  question_8: false,
  question_9: false,
  question_10: false,
};
