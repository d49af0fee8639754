import { Injectable, inject } from '@angular/core';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import type { Readings } from '../../../services/conflicts/questions.ts';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';

export interface Question {
  readonly id: number;
  /** Place in its category, from 1. */
  readonly ordre: number;
  readonly code: string;
  readonly description: string;
  readonly type: number;
  /** The client's own list of answers, for the type that offers one. */
  readonly rapportVisiteChoixId: number | null;
  /** 1: the answer carries a note. */
  readonly includeNote: number;
  readonly isDeleted?: true;
}

export interface Categorie {
  readonly id: number;
  readonly ordre: number;
  readonly description: string;
  readonly details: readonly Question[];
  readonly isDeleted?: true;
}

/** A template of visit and inspection reports. */
export interface Modele {
  readonly id: number;
  readonly description: string;
  readonly categories: readonly Categorie[];
}

export interface Choix {
  readonly id: number;
  readonly name: string;
  readonly isDeleted?: true;
}

/** A list of answers of the client's own. */
export interface TypeChoix {
  readonly id: number;
  readonly name: string;
  readonly answers: readonly Choix[];
}

/** A question as its writer found it. */
export interface EditedQuestion {
  readonly reportId: number;
  readonly categoryId: number;
  readonly detail: Question;
  readonly typesChoix: readonly TypeChoix[];
}

const detailTypes = [
  [0, 'Texte'],
  [1, 'OK - NOTE - SUIVI - N/A'],
  [2, 'Oui - Non'],
  [7, 'Oui - Non - N/A'],
  [3, 'Date'],
  [4, 'Nombre'],
  [5, 'CO - NCO - RE - N/A'],
  [8, 'Choix de réponses'],
] as const;

/** Report templates on the server. Reports that exist keep their own copies of the questions. */
@Injectable({ providedIn: 'root' })
export class InspectionService {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly conflicts = inject(Conflicts);
  private readonly networkManager = inject(NetworkManager);

  getReports(): Promise<readonly Modele[]> {
    return this.ask('getReports');
  }

  /** Creates the template whose id is 0, renames another, which was called `former`. */
  saveReport(
    { id, description }: Pick<Modele, 'id' | 'description'>,
    former?: string,
  ): Promise<Modele | undefined> {
    return this.save('saveReport', { id, description }, { description: former });
  }

  /** All categories: new ones, changed ones and those to delete. */
  saveCategories(report: Modele, categories: readonly Categorie[]): Promise<Modele | undefined> {
    const { id, description } = report;
    const former = report.categories.map(({ id, description }) => ({ id, description }));
    return this.save('saveCategories', { id, description, categories }, { categories: former });
  }

  /** The question as it is stored; null after a deletion, undefined after a refusal. */
  saveDetail(
    { reportId, categoryId, detail: { ordre: _, ...former }, typesChoix }: EditedQuestion,
    detail: Question,
  ): Promise<Question | null | undefined> {
    const before = inCategory(reportId, categoryId, [former]);
    return this.save('saveDetail', inCategory(reportId, categoryId, [detail]), before, {
      rapportVisiteChoixId: (id: number) => typesChoix.find((one) => one.id === id)?.name ?? '',
      code: String,
      type: (type: number) => detailTypes.find(([id]) => id === type)?.[1] ?? '',
      includeNote: () => 'Oui',
    });
  }

  async saveDetailOrders(
    reportId: number,
    categoryId: number,
    details: readonly Question[],
  ): Promise<boolean> {
    return !!(await this.told(this.post('saveDetailOrders', inCategory(reportId, categoryId, details))));
  }

  async duplicateReport(reportId: number): Promise<boolean> {
    return !!(await this.told(this.ask('duplicateReport', { params: { reportId } })));
  }

  async deleteReport(id: number): Promise<boolean> {
    return !!(await this.told(this.ask('deleteReport', { params: { id } })));
  }

  getPersonnalizedAnswers(): Promise<readonly TypeChoix[]> {
    return this.ask('getPersonnalizedAnswers');
  }

  /** `former`: as its writer found it. */
  savePersonnalizedQuestion(type: TypeChoix, former: TypeChoix): Promise<TypeChoix | undefined> {
    return this.save('savePersonnalizedQuestion', type, former);
  }

  async deletePersonnalizedQuestion(id: number): Promise<boolean> {
    return !!(await this.told(this.ask('deletePersonnalizedQuestion', { params: { id } })));
  }

  /** The kinds of answers that authors choose from. */
  getDetailTypes(): { id: number; description: string }[] {
    return detailTypes.map(([id, description]) => ({ id, description }));
  }

  /** The question offers a list of the client's own. */
  isPersonnalizedAnswerType(typeId: number | string | null | undefined): boolean {
    return Number(typeId) === 8;
  }

  private ask<T>(name: string, request: Omit<NetworkRequest, 'url'> = {}): Promise<T> {
    return this.networkManager.ask(`inspection/${name}`, request);
  }

  private post<T>(name: string, data: object): Promise<T> {
    return this.ask(name, { data });
  }

  private save<T>(name: string, record: object, former: object, readings?: Readings): Promise<T | undefined> {
    const send = (data: object) => this.post<T>(name, data);
    return this.told(
      this.conflicts.sending(record, former, send, { description: String, name: String, ...readings }),
    );
  }

  /** A refusal is told in the server's words, and gives nothing. */
  private async told<T>(answer: Promise<T | undefined>): Promise<T | undefined> {
    try {
      return await answer;
    } catch (error) {
      await this.confirmDialog.show((error as Error).message);
      return undefined;
    }
  }
}

const inCategory = (id: number, categoryId: number, details: readonly Partial<Question>[]) => ({
  id,
  categories: [{ id: categoryId, details }],
});
