import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { roles } from '#domain/rules/roles';
import { live } from '#kit/entities/live';
import { config } from '../../../common/config.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { edit } from '../../../layout/edit.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { type Genre, personnesDe, suivis } from './rubriques.ts';

type Personne = Entity<'personne'>;

/** The file of a provider and of her home daycare, as its cards read it. */
@Injectable()
export class Fiche {
  private readonly datacontext = inject(Datacontext);
  private readonly logger = inject(Logger);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  private readonly params = routeParams();
  /** A provider who looks at her own file sees less, and changes nothing but her photo. */
  readonly isMerlune = this.security.isUserInRole(roles.RsgDeMerlune);
  private readonly id = (this.isMerlune ? this.security.getUserId() : this.params['id']) ?? '';

  /** The server answers: PDFs can be opened. */
  readonly isConnected = signal(false);
  /** Without a network, or while the device keeps the changes, nothing of the file can be saved except her photo. */
  readonly isFixed = computed(
    () => this.isMerlune || !this.isConnected() || !this.datacontext.database.isOnline(),
  );
  readonly rsg = live(() => this.datacontext.personne.getLocalById(this.id));
  /** A device that starts without a connection has the persons first, and their homes a moment later. */
  readonly milieu = live(() => this.datacontext.milieu_familial.getLocalById(this.rsg()?.mf_id ?? ''));

  private readonly personnes = live((): readonly Personne[] => {
    const milieu = this.milieu();
    return milieu ? this.datacontext.personne.getAllLocalSync({ predicate: { mf_id: milieu.id } }) : [];
  });
  /** Who is tied to the home daycare and belongs elsewhere. */
  private readonly voisines = live(
    () => this.milieu()?.personne_mf.flatMap(({ personne }) => personne ?? []) ?? [],
  );
  personnesDe(genre: Genre): readonly Personne[] {
    return personnesDe(genre, this.personnes(), this.voisines());
  }

  private readonly dates = live(() =>
    this.datacontext.suivi_date.getAllLocalSync({
      predicate: { mf_id: this.milieu()?.id ?? '' },
      order: 'date desc',
    }),
  );
  suivisDe(kind: keyof typeof suivis): readonly Entity<'suivi_date'>[] {
    const { type, sousType } = suivis[kind];
    return this.dates().filter(({ suivi }) => suivi?.suivi_type === type && suivi.sub_type === sousType);
  }
  /** Training comes in groups, each with its activities. */
  readonly formations = computed(() => {
    const rows = this.dates().filter(({ parent_id }) => parent_id !== null);
    const activites = rows.filter(({ note2, note3 }) => note2 === '0' && note3);
    return rows
      .filter(({ note2 }) => note2 === '1')
      .map((groupe) => ({ groupe, activites: activites.filter(({ note3 }) => note3 === String(groupe.id)) }));
  });
  readonly heures = live(() =>
    this.datacontext.heure_ouverture.getAllLocalSync({ predicate: { mf_id: this.milieu()?.id ?? '' } }),
  );
  readonly rapports = live(() =>
    this.datacontext.rapport_visite.getAllLocalResultat({
      predicate: { mf_id: this.milieu()?.id ?? '' },
      order: 'date_rapport desc',
    }),
  );

  /** Without a connection nothing waits for "Enregistrer": the device keeps her photo at once. */
  readonly activation = (untracked(this.datacontext.database.isOnline) ? edit : activate)({
    title: 'RSG',
    loadingTitle: 'Chargement de la RSG',
    editMode: !this.isMerlune,
    load: (forceRemote) => this.load(forceRemote),
    back: () => this.back(),
  });

  private async load(forceRemote: boolean): Promise<void> {
    let rsg: Personne | null;
    try {
      rsg = await this.datacontext.personne.getById(this.id, true);
    } catch (error) {
      const text = `Erreur en recherchant la personne: ${this.id}; ${(error as Error).message}`;
      this.logger.getLogFn('rsg', 'error')(text, error);
      return this.back();
    }
    if (!rsg) {
      this.logger.getLogFn('rsg', 'warning')('Personne introuvable');
      return this.back();
    }
    await this.datacontext.milieu_familial.getNamed([rsg.mf_id]);
    config.generateNewRandom();
    void this.security.hasInternetConnection(true).then((isConnected) => this.isConnected.set(isConnected));
    // The cards fill in as their rows arrive; what fails is told by its repository.
    void Promise.allSettled(this.loads(rsg, forceRemote));
  }

  private loads(rsg: Personne, forceRemote: boolean): Promise<unknown>[] {
    const { documents, heure_ouverture, rapport_visite, suivi, suivi_date } = this.datacontext;
    const own = [suivi_date.getAllSuiviRsg(rsg.id!, forceRemote), documents.getDocumentsOfPersonne(rsg)];
    const { mf_id } = rsg;
    if (!mf_id) return own;
    return [
      ...own,
      suivi.getAll({ forceRemote }),
      suivi_date.getAllSuiviDateList(mf_id, forceRemote),
      suivi_date.getAllSuiviPersonne(mf_id, forceRemote),
      ...this.voisines().map(({ id }) => suivi_date.getSuiviPersonne(id!, forceRemote)),
      suivi_date.getAllSuiviMf(mf_id, forceRemote),
      heure_ouverture.getByRsg(mf_id, forceRemote),
      ...(this.isMerlune ? [] : [rapport_visite.getResultatListe({ mf_id }, { forceRemote })]),
    ];
  }

  /** Her photo is kept at once, and nothing else with it. */
  async takePhoto(): Promise<void> {
    const rsg = this.rsg();
    const document = rsg && (await this.datacontext.documents.takePhotoPersonne(rsg));
    if (!document) return;
    if (this.datacontext.database.isOnline()) await this.datacontext.save({ only: [document] });
    else await this.datacontext.documents.saveLocal();
  }

  /** To the screen from which the file was opened. */
  private back(): void {
    const { callback, resultat } = this.params;
    if (this.isMerlune) return; // the other screens are the office's
    if (!callback) return this.navigation.go('/rsgs');
    const isList = callback === 'rapport_visite' || !resultat;
    this.navigation.go(isList ? `/${callback}` : `/${callback}/${resultat}`);
  }
}
