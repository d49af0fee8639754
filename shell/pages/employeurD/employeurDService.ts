import { Injectable, inject } from '@angular/core';
import { HttpFailure } from '#kit/http/http';
import { AppConfig } from '../../core/config.ts';
import { FileService } from '../../core/files.ts';
import { HttpService } from '../../core/http.ts';

interface Configuration {
  /** The client's company number there. */
  readonly CieNumber: string;
}

export interface ExportValidation {
  readonly AffectedEmployees: number;
  readonly AffectedTransactions: number;
  /** What forbids the export. */
  readonly ErrorList: readonly { readonly Value: string }[];
  /** Payroll has all of these hours: the file that left at that moment is offered once more. */
  readonly LastExport: string | null;
}

/** Whose hours are exported; both days, as `YYYY-MM-DD`, belong to the period. */
export interface ExportRequest {
  readonly selection: readonly string[];
  readonly selectedStart: string;
  readonly selectedEnd: string;
}

/** The payroll service Employeur D. A failed call rejects with what the server said. */
@Injectable({ providedIn: 'root' })
export class EmployeurDService {
  private readonly files = inject(FileService);
  private readonly http = inject(HttpService);
  private readonly address = `${inject(AppConfig).hostName}api/employeurd/`;

  async getConfiguration(): Promise<Configuration> {
    const { cie_number } = await this.get<{ cie_number: string | null }>('getConfiguration');
    return { CieNumber: cie_number ?? '' };
  }

  isActive(): Promise<boolean> {
    return this.get('isActive');
  }

  /** `former`: as its writer found it. */
  save({ CieNumber }: Configuration, former: Configuration): Promise<boolean> {
    return this.post('save', { cie_number: CieNumber, former: { cie_number: former.CieNumber } });
  }

  activate(): Promise<boolean> {
    return this.get('activate');
  }

  deactivate(): Promise<boolean> {
    return this.get('deactivate');
  }

  async validateExport(request: ExportRequest): Promise<ExportValidation> {
    const answer = await this.post<{
      affectedEmployees: number;
      affectedTransactions: number;
      errorList: { value: string }[] | null;
      lastExport?: string | null;
    }>('validateExport', bodyOf(request));
    return {
      AffectedEmployees: answer.affectedEmployees,
      AffectedTransactions: answer.affectedTransactions,
      ErrorList: (answer.errorList ?? []).map(({ value }) => ({ Value: value })),
      LastExport: answer.lastExport ?? null,
    };
  }

  /** True once the file is there; the user is told of a failure. */
  download(request: ExportRequest): Promise<boolean> {
    return this.files.downloadFile({
      url: `${this.address}download`,
      fileName: `EmployeurD - ${request.selectedStart} - ${request.selectedEnd}.xlsx`,
      fileMimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      requestType: 'POST',
      postParams: bodyOf(request),
    });
  }

  private get<T>(name: string): Promise<T> {
    return this.http.get<T>(this.address + name).catch(refuse);
  }

  private post<T>(name: string, data: object): Promise<T> {
    return this.http.post<T>(this.address + name, data).catch(refuse);
  }
}

const bodyOf = ({ selection, selectedStart, selectedEnd }: ExportRequest) => ({
  employeeIds: selection,
  startDate: selectedStart,
  endDate: selectedEnd,
});

function refuse(failure: unknown): never {
  const message = failure instanceof HttpFailure ? failure.message : String(failure);
  throw new Error(message, { cause: failure });
}
