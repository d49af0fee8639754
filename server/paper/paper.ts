import type { Db } from '../db.ts';
import { logoOf, photoOf } from '../files/pictures.ts';
import { printed } from './press.ts';
import { draw, type Sheet, type Step } from './sheet.ts';

/**
 * Letter paper that is written from top to bottom and goes on with the next page by itself. It notes what will stand on
 * it, so that a long one is drawn where nobody waits for it: what each step looks like, `Sheet` says.
 */
export class Paper {
  readonly #steps: Step[] = [];
  #letterhead?: Parameters<Sheet['letterhead']>;

  readonly title = this.#step('title');
  readonly heading = this.#step('heading');
  readonly text = this.#step('text');
  readonly answered = this.#step('answered');
  readonly table = this.#step('table');
  readonly pictures = this.#step('pictures');
  readonly signatures = this.#step('signatures');
  readonly body = this.#step('body');
  readonly nextPage = this.#step('nextPage');

  /** Whose paper it is: the identity that the service has given itself. */
  letterhead(db: Db): this {
    return this.#step('letterhead')(...(this.#letterhead ??= this.#identity(db)));
  }

  #identity(db: Db): Parameters<Sheet['letterhead']> {
    const office = db.one('bureau_coord', {});
    const place = [office?.adresse, office?.ville, office?.code_postal].filter((part) => !!part).join(', ');
    return [office?.nom ?? '', place, logoOf(db)];
  }

  /** Somebody's picture at the right of the lines that follow. */
  photo(db: Db, personneId: string | null): this {
    return this.#step('photo')(photoOf(db, personneId));
  }

  /** Pictures in rows, each above its name. */
  photos(db: Db, persons: readonly { readonly id: string | null; readonly name: string }[]): this {
    return this.#step('photos')(persons.map(({ id, name }) => ({ file: photoOf(db, id), name })));
  }

  /** At once, for what is kept or sent with the change that it is about. */
  bytes(): Buffer {
    return draw(this.#steps);
  }

  /** For whoever prints: others get their answers meanwhile. */
  printed(): Promise<Buffer> {
    return printed(import.meta.resolve('./sheet.ts'), draw, this.#steps);
  }

  #step<K extends Step[0]>(name: K): (...given: Parameters<Sheet[K]>) => this {
    return (...given) => {
      this.#steps.push([name, ...given] as unknown as Step);
      return this;
    };
  }
}
