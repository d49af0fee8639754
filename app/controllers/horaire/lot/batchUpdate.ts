import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { writeTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { toggled } from '#kit/values/toggled';
import { Logger } from '../../../common/logger.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { whyFailed } from '../../../services/failure.ts';
import { type PeriodeHoraire, entreHeures } from '../horaires/semaine.ts';
import type { Champs } from '../quart/carte.ts';
import type { Lot } from '../quart/jourDialog.ts';
import { couleursDe } from '../service/couleurs.ts';
import { plage } from '../service/temps.ts';
import { type ChampCopiable, isCopiable, type LigneLot, ligneLot, selectionner } from './selection.ts';

type Params = Lot & { readonly periode: PeriodeHoraire };

/** What an empty value is called, field by field. The person's own has no button. */
const aucun = {
  personne_id: 'Aucune personne',
  horairecode_id: 'Aucun code',
  debut: 'Aucun début',
  fin: 'Aucune fin',
  installation_id: 'Aucune installation',
  mf_id: 'Aucun groupe',
  fonction_id: 'Aucune fonction',
  description: 'Aucune note',
} as const satisfies Record<ChampCopiable, string>;
const champs = Object.keys(aucun) as ChampCopiable[];
/** What the server calls the fields that it copies. */
const noms = {
  horairecode_id: 'horaireCodeId',
  debut: 'debut',
  fin: 'fin',
  installation_id: 'installationId',
  mf_id: 'mfId',
  fonction_id: 'fonctionId',
  description: 'description',
} as const;

/** The change of one shift, carried over to others of the period; or their deletion with it. */
@Component({
  selector: 'app-batch-update',
  templateUrl: './batchUpdate.html',
  styleUrl: './batchUpdate.scss',
  imports: [DatePipe, Dots, Icon, MatButton, ModalFrame],
})
export class BatchUpdate {
  readonly modal = inject<Modal<Params>>(Modal);
  private readonly datacontext = inject(Datacontext);
  private readonly tell = inject(Logger).getLogFn('horaires', 'error');
  private readonly carte = this.modal.params.carte;
  private readonly horaire = this.modal.params.horaire;
  private readonly changes = this.carte.changes().filter(isCopiable);
  protected readonly isPauseChanged = this.carte.changes().includes('pause');

  protected readonly isDeleting = !this.horaire;
  protected readonly avant = this.carte.avant;
  protected readonly apres = this.isDeleting ? this.avant : this.carte.champs();
  protected readonly code = this.datacontext.horairecode.getLocalById(this.apres.horairecode_id ?? 0);
  /** Each field that the user can copy, with its new value: also that it is empty now, or that nobody has the shift. */
  protected readonly copiables = champs
    .filter((champ) => champ === 'personne_id' || this.apres[champ] || this.changes.includes(champ))
    .map((champ) => ({ champ, text: this.textOf(champ, this.apres) }));
  protected readonly filtres = this.changes
    .filter((champ) => champ !== 'personne_id')
    .map((champ) => ({ champ, text: this.textOf(champ, this.avant) }));

  protected readonly copies = signal<ReadonlySet<ChampCopiable>>(
    new Set(this.copiables.map(({ champ }) => champ).filter((champ) => this.changes.includes(champ))),
  );
  protected readonly lignes = signal<readonly LigneLot[] | null>(null);
  protected readonly selected = signal<ReadonlySet<number>>(new Set());
  protected readonly work = working();
  protected readonly hasFailed = signal(false);
  protected readonly canSave = computed(
    () => !this.work.busy() && !!this.lignes() && (this.isDeleting || this.copies().size > 0),
  );

  protected readonly couleursDe = couleursDe;
  protected readonly entreHeures = entreHeures;
  protected readonly plage = plage;

  constructor() {
    void this.load();
  }

  /** Without a filter: all of them, or none. */
  protected check(all: boolean): void {
    this.selected.set(new Set(all ? this.lignes()!.map(({ id }) => id!) : []));
  }

  protected filter(...filtres: readonly ChampCopiable[]): void {
    this.selected.update((selected) => selectionner(selected, this.lignes()!, this.avant, filtres));
  }

  protected toggle(id: number): void {
    this.selected.update((selected) => toggled(selected, id));
  }

  protected toggleCopie(champ: ChampCopiable): void {
    this.copies.update((copies) => toggled(copies, champ));
  }

  protected readonly save = async (): Promise<void> => {
    try {
      if (this.selected().size) await this.send();
      this.modal.close();
    } catch (error) {
      this.tell(whyFailed("Les autres journées n'ont pas été modifiées", error));
    }
  };

  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    const { carte, periode } = this.modal.params;
    const id = this.horaire?.id ?? this.carte.horaire!.id!;
    const rows = await this.datacontext.horaires.getAllHorairePeriodeCalc(
      { personneId: this.avant.personne_id, debut: carte.date()!, fin: periode.date_fin_periode! },
      periode.id!,
      id,
    );
    if (!rows) return this.hasFailed.set(true);
    // The changed row itself is saved already.
    this.lignes.set(rows.filter((row) => row.id !== id).map(ligneLot));
    this.filter(...this.changes);
  }

  /** The batch is known to the server before it is asked to change its rows. */
  private async send(): Promise<void> {
    const { horaires } = this.datacontext;
    const batch = horaires.createBatch();
    const details = [...this.selected()].map((id) => horaires.createBatchInt(batch, id));
    if (!(await this.datacontext.saveOrGiveUp([batch, ...details])))
      throw new Error('The batch was not kept.');
    if (this.isDeleting) await horaires.deleteHoraireBatch(batch.id!);
    else await horaires.updateHoraireBatch(batch.id!, this.copied());
  }

  private copied() {
    const copies = this.copies();
    const copy = <C extends ChampCopiable>(champ: C) => (copies.has(champ) ? this.apres[champ] : null);
    return {
      horaireCodeId: copy('horairecode_id'),
      debut: copy('debut'),
      fin: copy('fin'),
      installationId: copy('installation_id'),
      mfId: copy('mf_id'),
      fonctionId: copy('fonction_id'),
      description: copy('description'),
      personneId: copy('personne_id'),
      updatePersonne: copies.has('personne_id'),
      vider: Object.entries(noms)
        .filter(([champ]) => copies.has(champ as ChampCopiable) && !this.apres[champ as ChampCopiable])
        .map(([, nom]) => nom)
        .join(),
    };
  }

  protected valueOf(champ: ChampCopiable): string {
    return this.apres[champ] ? this.textOf(champ, this.apres) : '';
  }

  private textOf(champ: ChampCopiable, values: Champs): string {
    const { fonction, horairecode, installation, milieu_familial, personne } = this.datacontext;
    const texts: Record<ChampCopiable, () => string | null | undefined> = {
      personne_id: () => personne.getByIdSync(values.personne_id ?? '')?.nomcomplet,
      horairecode_id: () => horairecode.getLocalById(values.horairecode_id ?? 0)?.code,
      debut: () => writeTime(values.debut),
      fin: () => writeTime(values.fin),
      installation_id: () => installation.getLocalById(values.installation_id ?? 0)?.nom,
      mf_id: () => milieu_familial.getLocalById(values.mf_id ?? '')?.nom,
      fonction_id: () => fonction.getLocalById(values.fonction_id ?? 0)?.description,
      description: () => values.description,
    };
    return texts[champ]() || aucun[champ];
  }
}
