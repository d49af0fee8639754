import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { typeDocument } from '#domain/entities/codes';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { toTime, timeOf, writeDate } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { holdPage } from '#kit/page/hold';
import { houseTime } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { ChoixPersonne } from '../../../services/choixPersonne.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Blessure } from '../../../services/pads/blessure.ts';
import { Silhouette } from '../../../services/pads/silhouette.ts';
import { Security } from '../../../services/security.ts';
import { DocumentSignatureService, longestTexts } from '../service/documentSignatureService.ts';
import type { EditedIncident } from '../service/incidentEditor.ts';
import { type Brouillon, refus } from './verifier.ts';

/** The report of a child's injury, which the parents sign later. */
@Component({
  selector: 'app-edit-incident-modal',
  templateUrl: './editIncidentModal.html',
  styleUrl: './editIncidentModal.scss',
  imports: [ChoiceField, ChoixPersonne, Field, Icon, MatButton, MatIconButton, ModalFrame, Silhouette],
})
export class EditIncidentModal {
  readonly modal = inject<Modal<EditedIncident, true>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);
  private readonly service = inject(DocumentSignatureService);

  private readonly edited = this.modal.params.incident;
  private readonly userId = this.security.getUserId()!;
  protected readonly longest = longestTexts;
  protected readonly adding = !this.edited;
  protected readonly installations = this.security
    .getInstallations()
    .map(({ id, nom }) => ({ value: id, text: nom ?? '' }));
  protected readonly children = untracked(() =>
    this.datacontext.personne.getAllEnfantSync({ installation_id: this.security.getInstallationId() }),
  );
  protected readonly brouillon = signal(this.begin());
  /** The child can't be changed. */
  protected readonly only = this.onlyChild();
  protected readonly work = working();
  protected readonly responsable = computed(() => this.service.cachedData.responsable()?.nomcomplet ?? '');
  /** Somebody else has signed what is edited now. */
  protected readonly signedBefore =
    !!this.edited?.signature_employe && this.edited.employe_id !== this.userId;

  constructor() {
    const found = untracked(this.brouillon);
    effect((end) => {
      if (this.brouillon() !== found) end(holdPage());
    });
  }

  protected set(changes: Partial<Brouillon>): void {
    this.brouillon.update((brouillon) => ({ ...brouillon, ...changes }));
  }

  protected choose(personneId: string | null): void {
    const child = this.children.find(({ id }) => id === personneId);
    this.set({ personneId, ...(child && { installationId: child.installation_id }) });
  }

  protected async sign(): Promise<void> {
    const signature = await this.service.askSignature();
    if (signature) this.set({ signature });
  }

  protected async drawBlessure(): Promise<void> {
    const signature = { signature: this.brouillon().dessin };
    if (await this.common.showUibModal(Blessure, { signature }, { forceFullscreen: true })) {
      this.set({ dessin: signature.signature });
    }
  }

  protected async save(): Promise<void> {
    const brouillon = this.brouillon();
    const jour = brouillon.date && writeDate(brouillon.date);
    const today = writeDate(houseTime());
    const { min, max = today } = this.modal.params;
    const refusal = refus(brouillon, jour, { min, max: max < today ? max : today });
    if (refusal) {
      await this.confirmDialog.show({ message: refusal, okLabel: 'OK' });
      return;
    }
    const loses = this.signedBefore && !brouillon.signature;
    const question =
      "La personne qui a signé ce rapport n'a pas lu vos changements\u00a0: sa signature sera retirée. Voulez-vous poursuivre?";
    if (loses && !(await this.confirmDialog.agrees(question, 'Enregistrer sans signature'))) return;
    const incident = {
      id: this.edited?.id ?? undefined,
      personneId: brouillon.personneId!,
      installationId: brouillon.installationId!,
      date: `${jour} ${toTime(brouillon.heure).padStart(5, '0')}`,
      lieu: brouillon.lieu ?? '',
      blessure: brouillon.blessure!,
      blessure_image: brouillon.dessin ?? '',
      comment: brouillon.comment ?? '',
      temoins: brouillon.temoins ?? '',
      soins: brouillon.soins ?? '',
      signature: brouillon.signature ?? undefined,
      employeId: this.userId,
    };
    await this.send("Le rapport d'incident n'a pas pu être enregistré", () =>
      this.adding ? this.service.addIncident(incident) : this.service.editIncident(incident, this.edited!),
    );
  }

  protected async remove(): Promise<void> {
    const message = 'Le rapport sera supprimé. Voulez-vous poursuivre ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    await this.send("Le rapport d'incident n'a pas pu être supprimé", () =>
      this.service.deleteAllIncident({
        enfantDocumentTypeId: typeDocument.incident,
        ids: [this.edited!.id!],
        // Whatever its date.
        dateDebut: '2010-01-01',
        dateFin: '2050-01-01',
      }),
    );
  }

  /** Closes the editor once the server has the change; until then everything stays as it was entered. */
  private async send(failure: string, request: () => Promise<unknown>): Promise<void> {
    await this.work(async () => {
      try {
        if ((await request()) !== false) this.modal.close(true);
      } catch (error) {
        await this.service.tellChange(failure, error);
      }
    });
  }

  private begin(): Brouillon {
    const { incident, enfantId = null, min, max } = this.modal.params;
    const date = incident ? incident.date : houseTime();
    const jour = date && writeDate(date);
    const isOutside = !!jour && !!min && !!max && (jour < min || jour > max);
    const personneId = incident ? (incident.enfant_document?.personne_id ?? null) : enfantId;
    const child = personneId ? this.datacontext.personne.base.getLocalById(personneId) : null;
    return {
      personneId,
      installationId: incident ? incident.installation_id : (child?.installation_id ?? null),
      date: isOutside ? null : date,
      heure: date && timeOf(date),
      lieu: incident?.lieu ?? null,
      blessure: incident?.description_blessure ?? null,
      comment: incident?.comment ?? null,
      soins: incident?.soins ?? null,
      temoins: incident?.temoins ?? null,
      dessin: incident?.image_emplacement || null,
      // A signature stands for the words of whoever drew it.
      signature: (incident?.employe_id === this.userId && incident.signature_employe) || null,
    };
  }

  private onlyChild() {
    const { personneId } = untracked(this.brouillon);
    if (this.adding && !this.modal.params.blockEditEnfant) return null;
    const child = personneId ? this.datacontext.personne.base.getLocalById(personneId) : null;
    return [{ value: personneId, text: child?.nomcomplet ?? '' }];
  }
}
