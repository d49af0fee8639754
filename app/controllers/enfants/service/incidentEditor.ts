import { Injectable, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { type Text, lines } from '#kit/markup/markup';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { DocumentSignatureService } from './documentSignatureService.ts';

/** The days on which the incident may have been, as `YYYY-MM-DD`. */
export interface Limites {
  readonly min?: string;
  readonly max?: string;
}

export interface EditedIncident extends Limites {
  /** Absent for a new report. */
  readonly incident?: Entity<'enfant_document_incident'>;
  /** The child of a new report. */
  readonly enfantId?: string;
  readonly blockEditEnfant?: boolean;
}

/** What somebody without the role reads. */
export const missingRole = (action: string, role: string) =>
  lines(
    `Vous n'êtes pas autorisé à ${action}. Communiquez avec la personne responsable pour plus de détails.\n\nLe rôle '${role}' est nécessaire.`,
  );

/** Opens incident reports for those who may write them. Each call resolves when the editor is closed; false: it did not open. */
@Injectable({ providedIn: 'root' })
export class IncidentEditor {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly documentSignatureService = inject(DocumentSignatureService);

  /** A new report, of one child when she is named. */
  add(enfantId?: string, limites?: Limites): Promise<boolean> {
    return this.open("ajouter un rapport d'incident", { ...limites, enfantId, blockEditEnfant: !!enfantId });
  }

  async edit(incident: Entity<'enfant_document_incident'>, limites?: Limites): Promise<boolean> {
    return this.open("modifier les rapports d'incident", { ...limites, incident });
  }

  private async open(action: string, edited: EditedIncident): Promise<boolean> {
    if (!(await this.documentSignatureService.canEditIncident())) {
      return this.refuse(missingRole(action, "Création de rapport d'incident"));
    }
    if (edited.incident?.signature) {
      return this.refuse(
        "Impossible de modifier le rapport d'incident car il a été signé par le parent. Vous devez supprimer la signature du parent.",
      );
    }
    const { EditIncidentModal } = await import('../incident/editIncidentModal.ts');
    await this.documentSignatureService.getResponsable();
    await this.common.showUibModal(EditIncidentModal, edited, {
      forceFullscreen: true,
      windowClass: 'incident-edit-modal',
    });
    return true;
  }

  private async refuse(message: Text): Promise<false> {
    await this.confirmDialog.show({ title: 'Autorisation', message, okLabel: 'OK' });
    return false;
  }
}
