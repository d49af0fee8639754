import { Injectable, inject } from '@angular/core';
import type { BundleRow } from '#kit/entities/bundles';
import { conflictsOf, withChoices } from '#kit/entities/conflicts';
import { entityErrorsOf, isConflict } from '#kit/requests/failures';
import { places, withPlace } from '#kit/values/places';
import { alike } from '#kit/values/same';
import { Common } from '../../common/common.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { ConflictsModal } from './conflictsModal.ts';
import { placeQuestion, type Question, questionsOf, type Readings } from './questions.ts';

/** Of two people who write at the same place, the second sees both texts and says what stays. */
@Injectable({ providedIn: 'root' })
export class Conflicts {
  private readonly common = inject(Common);
  private readonly manager = inject(EntityManagerFactory).manager;

  /** The value that stays for each question; undefined when the user goes back to what she was writing. */
  async choose(questions: readonly Question[]): Promise<readonly unknown[] | undefined> {
    return questions.length ? this.common.showUibModal(ConflictsModal, questions, { popover: true }) : [];
  }

  /** The rows of a refused save as the user wants them; undefined when she goes back to what she was writing. */
  async settle(error: unknown, rows: readonly BundleRow[]): Promise<readonly BundleRow[] | undefined> {
    const conflicts = conflictsOf(error, rows, this.manager.metadataStore);
    if (!conflicts.length) return undefined;
    const questions = questionsOf(conflicts, this.manager);
    const open = questions.filter(({ settled }) => settled === undefined);
    const chosen = await this.choose(open);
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
   * Sends a record that is saved as a whole. `former` says how its writer found what she may have changed. Where somebody
   * else has written meanwhile, the record takes it over; where both have, she chooses here. Then it is sent again.
   * Undefined when she goes back to what she was writing.
   */
  async sending<T extends object, R>(
    record: T,
    former: object,
    send: (record: T & { readonly former: object }) => Promise<R>,
    readings: Readings = {},
  ): Promise<R | undefined> {
    for (let [own, before] = [record, former]; ;) {
      try {
        return await send({ ...own, former: before });
      } catch (error) {
        if (!isConflict(error)) throw error;
        const [hers, found] = [places(own), places(before)];
        const changes = entityErrorsOf(error).map(({ PropertyName: place, Custom }) => {
          const stored = Custom?.stored ?? null;
          const isUntouched = alike(hers.get(place), found.get(place));
          return {
            place,
            stored,
            question: isUntouched ? undefined : placeQuestion(place, stored, hers.get(place), readings),
          };
        });
        const questions = changes.flatMap(({ question }) => question ?? []);
        const chosen = await this.choose(questions);
        if (!chosen) return undefined;
        for (const { place, stored, question } of changes) {
          own = withPlace(own, place, question ? chosen[questions.indexOf(question)] : stored);
          before = withPlace(before, place, stored);
        }
      }
    }
  }

  /** The same for calls that answer nothing. False: she goes back to what she was writing. */
  async sent<T extends object>(
    record: T,
    former: object,
    send: (record: T & { readonly former: object }) => Promise<unknown>,
    readings?: Readings,
  ): Promise<boolean> {
    const sendAll = async (all: T & { readonly former: object }) => {
      await send(all);
      return true;
    };
    return (await this.sending(record, former, sendAll, readings)) ?? false;
  }
}
