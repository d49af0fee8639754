import { inject, signal } from '@angular/core';
import { typeFt } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { joursEnDouble, messageEnDouble } from '#domain/rules/feuilleTemps';
import { writeDate } from '#kit/fields/write';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { working } from '../../../common/working.ts';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { FtService } from '../service/ftService.ts';
import { type Ft, type Periode } from '../service/temps.ts';
import { joursModifies, messageModifies } from './conflits.ts';
import { LigneFt, coupee, isAdded, retirer } from './ligne.ts';

interface Place {
  readonly personne: Pick<Entity<'personne'>, 'id'>;
  /** The official rows, or the employee's own. */
  readonly type_ft: number;
  /** The whole pay period. */
  readonly periode: Periode;
  /** The days that the editor shows. */
  readonly shown?: Periode;
}

/** The rows of one timesheet in an editor. What changes in them is saved together, or taken back together. */
export class SaisieFt {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly conflicts = inject(Conflicts);
  private readonly datacontext = inject(Datacontext);
  private readonly ftService = inject(FtService);
  private readonly edition = this.datacontext.edit();
  private readonly place: Place;
  /** In the order of their hours, the new ones last: who adds one types at the end. */
  readonly lignes = signal<readonly LigneFt[]>([]);
  readonly work = working();

  constructor(place: Place) {
    this.place = place;
    this.load();
  }

  load(): void {
    const { personne, type_ft, periode, shown = periode } = this.place;
    const rows = this.ftService.getFts(personne.id, shown).filter((row) => row.type_ft === type_ft);
    const added = rows.filter(isAdded).sort((a, b) => b.id! - a.id!);
    this.lignes.set([...rows.filter((row) => !isAdded(row)), ...added].map((row) => new LigneFt(row)));
  }

  rows(): Ft[] {
    return this.lignes().map(({ row }) => row);
  }

  duplicate(ligne: LigneFt): void {
    for (const hours of ligne.split()) {
      this.datacontext.presence_ft.create(coupee(ligne.row, hours, ligne.newHorairecode()));
    }
    this.load();
  }

  deleteRow({ row }: LigneFt): void {
    retirer(row);
    this.load();
  }

  undeleteRow({ row }: LigneFt): void {
    row.statut = 1;
    this.load();
  }

  hasChanges(): boolean {
    return this.edition.changes().length > 0;
  }

  /** True once everything is saved. Otherwise the user was told why not, and finds her entries as they were. */
  async save(): Promise<boolean> {
    const isSaved = await this.work(async () => {
      if (!this.hasChanges()) return true;
      if (!(await this.isUpToDate()) || !(await this.acceptsDouble())) return false;
      // She may have kept what somebody else has saved.
      return !this.hasChanges() || this.edition.save();
    });
    return !!isSaved;
  }

  cancel(): void {
    this.edition.cancel();
  }

  /** Whoever submits or approves hours that overlap knows it. */
  private async acceptsDouble(): Promise<boolean> {
    const field = this.place.type_ft === typeFt.officielle ? 'approuve_cpe' : 'approuve_employe';
    const changes = new Set<unknown>(this.edition.changes());
    const sent = this.rows().filter((row) => row[field] && changes.has(row));
    const days = new Set(sent.map(({ start_time }) => writeDate(start_time!)));
    const jours = joursEnDouble(this.rows()).filter((jour) => days.has(jour));
    if (!jours.length) return true;
    const message = `${messageEnDouble(jours)} Voulez-vous poursuivre ?`;
    return this.confirmDialog.agrees(message, 'Enregistrer');
  }

  /** False: she has something to look at first. */
  private async isUpToDate(): Promise<boolean> {
    const { personne, type_ft, periode } = this.place;
    const place = { ...periode, type_ft, personneId: personne.id! };
    const days = await joursModifies(this.datacontext, place, (questions) =>
      this.conflicts.choose(questions),
    );
    if (!days) return false;
    this.load();
    if (days.length) await this.confirmDialog.show({ message: messageModifies(days), okLabel: 'OK' });
    return !days.length;
  }
}
