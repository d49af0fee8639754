import { Component, inject, computed, resource, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { ChoiceField } from '#kit/fields/choice';
import { writeDateTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Dots } from '#kit/loading/dots';
import { today } from '#kit/timing/house';
import { getYearParameter } from '../../../common/dates.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { LienPdf } from '../../../services/files/lienPdf.ts';
import { type ArchivedReport, RapportService } from './rapportService.ts';

interface Params {
  readonly rapportVisites: readonly Pick<Entity<'rapport_visite'>, 'id' | 'description'>[];
  readonly installationId: string;
  readonly mfId: string;
  readonly isInspection: boolean;
}

/** The reports that the server keeps, one template and one financial year at a time. */
@Component({
  selector: 'app-archived-reports-modal',
  templateUrl: './archivedReportsModal.html',
  styleUrl: './archivedReportsModal.scss',
  imports: [ChoiceField, Dots, Grid, GridCell, LienPdf, ModalFrame, Tools],
})
export class ArchivedReportsModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly params = this.modal.params;
  private readonly rapportService = inject(RapportService);
  protected readonly title = `${this.params.isInspection ? 'Inspection' : 'Rapport de visite'} - Archives`;
  protected readonly annees = getYearParameter(today()).map(({ year, description }) => ({
    value: year,
    text: description,
  }));
  protected readonly modeles = this.params.rapportVisites.map(({ id, description }) => ({
    value: id!,
    text: description ?? '',
  }));
  protected readonly annee = signal<number | null>(this.annees[0].value);
  protected readonly modele = signal<number | null>(this.modeles[0]?.value ?? null);

  private readonly answer = resource({
    params: () => {
      const [year, reportId] = [this.annee(), this.modele()];
      return year && reportId ? { year, reportId } : undefined;
    },
    loader: ({ params: { year, reportId } }) => {
      const { installationId, mfId, isInspection } = this.params;
      return this.rapportService.getArchivedReports(installationId, mfId, isInspection, year, reportId);
    },
  });
  protected readonly isLoading = this.answer.isLoading;
  protected readonly rapports = computed((): readonly ArchivedReport[] => this.answer.value() ?? []);

  protected readonly grille = inject(Datacontext).getGridOptions<ArchivedReport>({
    excelFileName: this.title,
    pdfFileName: this.title,
    key: 'documentId',
    sort: { field: 'dateReport', desc: true },
    columns: [
      { field: 'documentId', title: ' ', width: 56, sortable: false, filterable: false, exportable: false },
      { field: 'reportName', title: this.title },
      {
        field: 'dateReport',
        title: 'Date',
        width: 200,
        value: ({ dateReport }) => dateReport && writeDateTime(new Date(dateReport)),
      },
      { field: 'completedBy', title: 'Complété par', width: 240, media: '(min-width: 768px)' },
    ],
  });
}
