import { Injectable, inject, untracked } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { wait } from '#kit/timing/wait';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { leaveScreen } from '../../common/navigation.ts';
import { Progress } from '../../layout/progress.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import type { Choix } from './ajout/ajout.ts';
import { currentMode } from './mode.ts';
import { Sauvegarde, nomProprietaire, patience } from './sauvegarde.ts';

type Rapport = Entity<'rapport_visite_resultat'>;

/** What the screens of reports do alike; each has its own, for its mode. */
@Injectable()
export class Dossier {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly progress = inject(Progress);
  private readonly sauvegarde = inject(Sauvegarde);
  private readonly security = inject(Security);
  readonly mode = currentMode();
  readonly aller = leaveScreen();

  /** Whom a report is about, also once that installation was archived. */
  nomDe(rapport: Rapport): string {
    return nomProprietaire(rapport) || this.datacontext.installation.nomDe(rapport.installation_id);
  }

  /** Brings a screen up to date. Where there is no network, what is known already serves: the visit goes on. */
  async rafraichir(isKnown: boolean, load: (inBackground: boolean) => Promise<unknown>): Promise<void> {
    const loading = load(isKnown);
    await (isKnown ? Promise.race([loading, wait(patience)]) : loading);
  }

  /**
   * A new report opens once it is saved, or on its way: at the provider's there may be no network. One that was refused
   * stays on the list.
   */
  async ajouter({ modele, proprietaireId }: Choix): Promise<void> {
    const proprietaire = this.mode.proprietaire(proprietaireId);
    const rapport = this.datacontext.rapport_visite.create(modele, proprietaire);
    if (await this.save(rapport)) this.show(rapport);
  }

  async ouvrir(rapport: Rapport): Promise<void> {
    const { database, rapport_visite } = this.datacontext;
    const isUnknown = untracked(database.isOnline) && rapport_visite.isNew(rapport);
    if (!isUnknown || (await this.save(rapport))) this.show(rapport);
  }

  private async save(rapport: Rapport): Promise<boolean> {
    const saving = this.sauvegarde.avantDeContinuer(rapport);
    return (await this.progress.during(saving, 'Chargement des rapports')).issue !== 'refused';
  }

  /** What is signed is read, the rest is filled in. */
  private show(rapport: Rapport): void {
    this.aller(rapport.signature ? this.mode.sommaire(rapport.id!) : this.mode.detail(rapport.id!));
  }

  /** The shell's save command: all that is pending, on the device without a connection. */
  enregistrerTout(): Promise<boolean> {
    const { database, rapport_visite } = this.datacontext;
    return untracked(database.isOnline) ? this.datacontext.save() : rapport_visite.saveLocal();
  }

  async annuler(): Promise<void> {
    const { database, rapport_visite } = this.datacontext;
    if (untracked(database.isOnline)) this.datacontext.cancel();
    else await rapport_visite.cancelLocal();
  }

  /**
   * The provider's file; `retour`: the screen and the record to which it leads back. Where there is no network it would
   * not come, and the report would be out of reach as long as it is waited for.
   */
  async ouvrirRsg(
    milieu: Entity<'milieu_familial'> | null | undefined,
    ...retour: [ecran: string, id: string]
  ): Promise<void> {
    if (!milieu) return;
    const predicate = { mf_id: milieu.id, personne_type_id: typePersonne.employe };
    const responsables = this.datacontext.personne.getAllLocalSync({ predicate });
    const rsg = responsables.find(({ statut }) => statut === milieu.statut) ?? responsables[0];
    if (!rsg) return;
    const isThere =
      !untracked(this.datacontext.database.isOnline) ||
      (await this.progress.during(this.security.hasInternetConnection(true), 'Chargement de la RSG'));
    if (isThere) this.aller(['/rsg', rsg.id, ...retour].join('/'));
    else await this.confirmDialog.show('Le dossier de la RSG demande une connexion à Internet.');
  }
}
