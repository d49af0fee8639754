import type { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { type Observable, from } from 'rxjs';
import { ownFile } from '#kit/http/ownFile';

/** Lays the files of a language over each other: a variant such as `fr_school` only holds what it says differently. */
export class MultiTranslateLoader implements TranslateLoader {
  private readonly version: string;

  constructor(version: string) {
    this.version = version;
  }

  getTranslation(language: string): Observable<TranslationObject> {
    const [base] = language.split('_');
    const languages = [...new Set([base, language])];
    const files = languages.flatMap((name) => [name, `system-${name}`]);
    return from(
      Promise.all(files.map((name) => this.load(name))).then((texts) => Object.assign({}, ...texts)),
    );
  }

  private async load(name: string): Promise<TranslationObject> {
    const file = await ownFile(`assets/i18n/${name}.json?${this.version}`);
    // French leaves a blank before a colon and inside its quotation marks; no line may end there.
    const texts = file.replace(/(?<=«) | (?=[:»])/g, '\u00a0');
    return JSON.parse(texts) as TranslationObject;
  }
}
