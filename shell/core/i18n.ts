import type { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { type Observable, from } from 'rxjs';

/** Merges the two files of a language; the system's own texts lie over the screens'. */
export class MultiTranslateLoader implements TranslateLoader {
  private readonly version: string;

  constructor(version: string) {
    this.version = version;
  }

  getTranslation(language: string): Observable<TranslationObject> {
    return from(this.load(language));
  }

  private async load(language: string): Promise<TranslationObject> {
    const files = [language, `system-${language}`].map(async (name) => {
      const answer = await fetch(`assets/i18n/${name}.json?${this.version}`);
      if (!answer.ok) throw new Error(`assets/i18n/${name}.json: ${answer.status}`);
      return (await answer.json()) as TranslationObject;
    });
    return Object.assign({}, ...(await Promise.all(files))) as TranslationObject;
  }
}
