/*
 * Shows in a modal either a document whose address is known or a report that the server must draw
 * first. The parameters given on opening decide which, and also supply the title.
 */
import { Component, inject } from '@angular/core';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import { ReportFrame } from './reportFrame.ts';
import { ReportService, type ShownReport } from './service/reportService.ts';

/** The report viewer. What its frame shows brings its own buttons to print and to save. */
@Component({
  selector: 'app-report-modal',
  template: `
    <app-modal [title]="modal.params.title">
      <app-report-frame [title]="modal.params.title" [find]="find" />
    </app-modal>
  `,
  imports: [ModalFrame, ReportFrame],
})
export class ReportModal {
  private readonly reportService = inject(ReportService);
  readonly modal = inject<Modal<ShownReport, void>>(Modal);

  /**
   * An arrow kept in a field has one identity and keeps its `this`, so the frame asks once, then
   * again on a retry.
   */
  protected readonly find = async (): Promise<string> => {
    const shown = this.modal.params;
    // A failed print gives an empty address, which the frame turns into its error notice.
    return shown.report === undefined ? shown.url : this.reportService.print(shown.report, shown.params);
  };
}
