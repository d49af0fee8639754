import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { wait } from '#kit/timing/wait';
import { Choices, type Described } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Demandes } from '../presence/demandes.ts';
import type { Personne } from '../jour/etat.ts';

type Questionnaire = Entity<'covid_questionnaire'>;
/** notok: something was answered with yes. */
export type Declaration = 'ok' | 'notok';

const reponses = [
  'symptome',
  'temperature',
  'attente_test',
  'test_positif',
  'lettre_sante_publique',
  'voyage',
  'medicament_temperature',
  ...([1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const).map((n) => `question_${n}` as const),
] as const;

/** The last declaration of each person holds. */
export const declarationsOf = (
  questionnaires: readonly Questionnaire[],
): ReadonlyMap<string | null, Declaration> =>
  new Map(
    questionnaires.map((questionnaire) => [
      questionnaire.personne_id,
      reponses.some((reponse) => questionnaire[reponse]) ? 'notok' : 'ok',
    ]),
  );

const messages = {
  ok: "La déclaration obligatoire a été remplie aujourd'hui et rien n'a été signalé. L'admission au service de garde est possible.",
  notok:
    "La déclaration obligatoire a été remplie aujourd'hui et une réponse positive a été saisie. Il est préférable de vérifier avec le service de garde si l'admission est possible.",
};
/** A form takes its time. */
const patiently = { timeout: 60_000, noRetryDialog: true };
/** Milliseconds until the form's own tab is open. */
const opening = 1000;

/** The health declaration that some clients ask for every day, of each person. */
@Injectable({ providedIn: 'root' })
export class Declarations {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly demandes = inject(Demandes);

  readonly isQuestionnaireActive = signal(false);
  private readonly questionnaires = signal<readonly Questionnaire[]>([]);
  private readonly declarations = computed(() => declarationsOf(this.questionnaires()));
  /** The day for which they were loaded. */
  private readonly jour = signal(0);

  constructor() {
    // Those of yesterday let no child in, also where the new day can't be loaded yet.
    onNewDay(() => {
      if (untracked(this.jour) !== today().getTime()) this.questionnaires.set([]);
    });
  }

  /** Nothing: none was filled in today. */
  etat({ id }: Personne): Declaration | undefined {
    return this.declarations().get(id);
  }

  async load(): Promise<void> {
    const isActive = await this.demandes.ask('show_questionnaire');
    // Without an answer nothing changes: the cards keep what they tell.
    if (isActive === undefined) return;
    if (isActive) await this.getQuestionnaires();
    this.isQuestionnaireActive.set(!!isActive);
  }

  /** Tells what was declared, or opens the form. iPhones keep forms of other pages out. */
  async fillQuestionnaire(personne: Personne): Promise<void> {
    const etat = this.etat(personne);
    if (etat) {
      await this.confirmDialog.show({ message: messages[etat], okLabel: 'OK' });
      return;
    }
    const personneId = !this.common.isIOS() && (await this.selectParentId(personne));
    if (!personneId) return;
    const form = { enfantId: personne.id, personneId };
    if (!(await this.common.openAsked(this.demandes.ask<string>('questionnaire', form, patiently)))) return;
    if (!this.common.isMobile()) await wait(opening);
    const message =
      'La liste des questionnaires a été mise à jour automatiquement. Cliquez sur OK pour poursuivre.';
    await this.confirmDialog.show({ message, okLabel: 'OK' });
    await this.getQuestionnaires();
  }

  /** Who answers: a parent for a child, everybody else alone. */
  private async selectParentId({ id, personne_type_id }: Personne): Promise<string | null | undefined> {
    if (personne_type_id !== typePersonne.enfant) return id;
    type Parent = Described & { readonly id: string };
    const parents = await this.demandes.ask<Parent[]>('parents', { enfantId: id }, patiently);
    if (parents?.length) return (await this.choices.selectItem('Parent', parents))?.id;
    if (parents) {
      const message = "Aucun parent n'est présent au dossier de l'enfant.";
      await this.confirmDialog.show({ message, okLabel: 'OK' });
    }
    return undefined;
  }

  private async getQuestionnaires(): Promise<void> {
    try {
      const jour = today().getTime();
      this.questionnaires.set(
        await this.datacontext.presence_histo.getAllQuestionnaires({ forceRemote: true, inBackground: true }),
      );
      this.jour.set(jour);
    } catch (error) {
      console.error(error);
    }
  }
}
