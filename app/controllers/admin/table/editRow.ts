import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity as Cached } from 'breeze-client';
import type { Entity } from '#domain/entities/index';
import { markDeleted } from '#kit/entities/saves';
import { Dots } from '#kit/loading/dots';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { Champs } from './champs.ts';
import { ChampsAlerte } from './champsAlerte.ts';
import type { Genre, Ligne, Liste } from './listes.ts';
import { SectionsInstallation } from './sectionsInstallation.ts';
import { TableService } from './tableService.ts';

interface Params {
  readonly genre: Genre;
  readonly liste: Liste;
  readonly synchronised: boolean;
  /** Without one, `create` makes it. */
  readonly ligne?: Ligne;
  readonly create: () => Ligne;
  readonly available: readonly Entity<'rappel'>[];
}

/** One row of a list, which saves itself. */
@Component({
  selector: 'app-edit-row',
  templateUrl: './editRow.html',
  imports: [Champs, ChampsAlerte, Dots, MatButton, ModalFrame, SectionsInstallation],
})
export class EditRow {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);
  private readonly tableService = inject(TableService);
  readonly modal = inject<Modal<Params, void>>(Modal);

  private readonly edition = this.datacontext.edit();
  protected readonly liste = this.modal.params.liste;
  protected readonly synchronised = this.modal.params.synchronised;
  protected readonly available = this.modal.params.available;
  protected readonly isNew = !this.modal.params.ligne;
  protected readonly ligne = this.modal.params.ligne ?? this.modal.params.create();
  protected readonly installation = this.ligne as Entity<'installation'>;
  protected readonly alerte = this.ligne as Entity<'rappel_bc'>;
  protected readonly work = working();
  protected readonly hasChanges = computed(() => this.edition.changes().length > 0);
  protected readonly isActive = (): boolean => this.ligne.statut === etat.actif;

  protected async save(): Promise<void> {
    await this.work(async () => {
      if (!(await this.edition.save())) return;
      // Saved is saved: without an answer, the next session knows.
      if (this.liste.type === 'installation')
        await this.security.refreshInstallations().catch(() => undefined);
      this.modal.close();
    });
  }

  protected async archive(): Promise<void> {
    const message = `${this.quiDisparait()}Cet élément sera archivé. Il pourra être récupéré dans la liste des éléments archivés. Voulez-vous poursuivre ?`;
    if (await this.confirmDialog.agrees(message, 'Archiver')) await this.move(etat.archive);
  }

  /** Children of an archived installation are in no list. */
  private quiDisparait(): string {
    if (this.liste.type !== 'installation') return '';
    const { id: installation_id } = this.installation;
    const predicate = { installation_id, statut: etat.actif, personne_type_id: typePersonne.enfant };
    const { length } = this.datacontext.personne.base.getAllLocalSync({ predicate });
    if (!length) return '';
    return length > 1
      ? `${length} enfants sont dans cette installation, et ne paraîtront plus dans les listes : changez d'abord leur installation. `
      : "Un enfant est dans cette installation, et ne paraîtra plus dans les listes : changez d'abord son installation. ";
  }

  protected restore(): Promise<void> {
    return this.move(etat.actif);
  }

  /** A refused one is back where it was; what else was written stays to be saved. */
  private async move(statut: number): Promise<void> {
    const before = this.ligne.statut;
    this.ligne.statut = statut;
    await this.save();
    if (this.hasChanges()) this.ligne.statut = before;
  }

  protected async remove(): Promise<void> {
    const message = 'Cet élément sera supprimé et ne pourra pas être récupéré. Voulez-vous poursuivre ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    const { id, rappel_id } = this.ligne as { id?: string | number; rappel_id?: number };
    const canDelete = await this.work(() =>
      this.tableService.canDelete(this.modal.params.genre, id ?? rappel_id!),
    );
    if (canDelete === undefined) return; // why was told
    if (!canDelete) {
      await this.confirmDialog.show('Cette valeur ne peut être supprimée car elle est utilisée.');
      return;
    }
    // Deleted as it stands on the server, whatever was written here.
    this.edition.cancel(true);
    markDeleted(this.ligne as unknown as Cached);
    await this.save();
    if (this.hasChanges()) this.edition.cancel(true);
  }

  protected readonly close = (): void => {
    this.edition.cancel();
    this.modal.close();
  };
}
