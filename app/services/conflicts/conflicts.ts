import { Injectable, inject } from '@angular/core';
import type { BundleRow } from '#kit/entities/bundles';
import { conflictsOf, withChoices } from '#kit/entities/conflicts';
import { entityErrorsOf, isConflict } from '#kit/requests/failures';
import { Common } from '../../common/common.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { ConflictsModal } from './conflictsModal.ts';
import { questionsOf, textQuestion } from './questions.ts';

/** Of two people who write at the same place, the second sees both texts and says what stays. */
@Injectable({ providedIn: 'root' })
export class Conflicts {
  private readonly common = inject(Common);
  private readonly manager = inject(EntityManagerFactory).manager;

  /** The rows of a refused save as the user wants them; undefined when she goes back to what she was writing. */
  async settle(error: unknown, rows: readonly BundleRow[]): Promise<readonly BundleRow[] | undefined> {
    const conflicts = conflictsOf(error, rows, this.manager.metadataStore);
    if (!conflicts.length) return undefined;
    const questions = questionsOf(conflicts, this.manager);
    const open = questions.filter(({ settled }) => settled === undefined);
    const chosen = open.length ? await this.common.showUibModal(ConflictsModal, open, { popover: true }) : [];
    if (!chosen) return undefined;
    const values = new Map(open.map((question, i) => [question, chosen[i]]));
    return withChoices(
      rows,
      questions.map((question) => ({
        ...question.conflict,
        value: values.has(question) ? values.get(question) : question.settled,
      })),
    );
  }

  /**
   * Sends a record that is saved as a whole. `former` says how its writer found the texts: where somebody else has
   * written meanwhile she chooses here, and it is sent again. Undefined when she goes back to what she was writing.
   */
  async sending<T extends object, R>(
    record: T,
    former: Partial<T>,
    send: (record: T & { readonly former: Partial<T> }) => Promise<R>,
  ): Promise<R | undefined> {
    for (let [own, before] = [record, former]; ;) {
      try {
        return await send({ ...own, former: before });
      } catch (error) {
        if (!isConflict(error)) throw error;
        const stored = entityErrorsOf(error).map(({ PropertyName, Custom }) => [
          PropertyName,
          Custom?.stored,
        ]);
        const questions = stored.map(([field, text]) =>
          textQuestion(String(field), String(text ?? ''), String(own[field as keyof T] ?? '')),
        );
        const chosen = await this.common.showUibModal(ConflictsModal, questions, { popover: true });
        if (!chosen) return undefined;
        own = { ...own, ...Object.fromEntries(stored.map(([field], i) => [field, chosen[i]])) };
        before = { ...before, ...Object.fromEntries(stored) };
      }
    }
  }
}
