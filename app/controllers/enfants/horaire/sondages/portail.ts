import { signal } from '@angular/core';
import { typeSondage } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { concerne } from '#domain/rules/sondages';
import { live } from '#kit/entities/live';
import { writeDate } from '#kit/fields/write';
import { html } from '#kit/markup/markup';
import { type Plage, midnight } from '../calendrier.ts';
import type { HoraireEnfantService } from '../horaireEnfantService.ts';

/** The surveys on the parents' portal about some days, and which families have answered them. */
export class SondagesPortail {
  readonly all = live(() => this.of(this.plage()));
  /** Those whose answers have arrived, by the key of the survey. */
  private readonly reponses = signal<ReadonlyMap<number, ReadonlySet<string | null>>>(new Map());

  constructor(
    private readonly service: HoraireEnfantService,
    private readonly plage: () => Plage,
  ) {}

  concerne(date: string): boolean {
    return this.all().some((sondage) => concerne(sondage, midnight(date)));
  }

  /** Those of the children whose family has answered all surveys. */
  repondus(enfants: readonly { readonly id: string }[]): ReadonlySet<string> {
    const reponses = this.all().flatMap(({ id }) => this.reponses().get(id!) ?? []);
    return new Set(enfants.map(({ id }) => id).filter((id) => reponses.every((answers) => answers.has(id))));
  }

  /** What a child's family has answered, survey by survey. */
  resume(enfantId: string) {
    const lignes = this.all().flatMap(({ id, description, dateDebut, dateFin }) => {
      const answers = this.reponses().get(id!);
      if (!answers) return [];
      return html`
        <p>
          ${description}<br />
          <b>Début: </b>${writeDate(dateDebut!)}<br />
          <b>Fin: </b>${writeDate(dateFin!)}<br />
          <b>Statut: </b>${answers.has(enfantId) ? '✔ Sondage complété' : '⚠ Sondage non-complété'}
        </p>
      `;
    });
    return html`${lignes}`;
  }

  /** Each survey's answers are asked for once, until everything is loaded anew. */
  async load(plage: Plage): Promise<void> {
    const missing = this.of(plage).filter(({ id }) => !this.reponses().has(id!));
    const found = await Promise.all(
      missing.map(async ({ id }) => {
        const reponses = await this.service.getHoraireSondageReponse(id!);
        return [id!, new Set(reponses.map(({ reponse }) => reponse.personne_id))] as const;
      }),
    );
    this.reponses.update((known) => new Map([...known, ...found]));
  }

  forget(): void {
    this.reponses.set(new Map());
  }

  private of({ debut, fin }: Plage): Entity<'horaire_sondage'>[] {
    return this.service
      .getAllHoraireSondageSync()
      .filter(
        ({ type, dateDebut, dateFin }) =>
          type === typeSondage.portail &&
          dateDebut &&
          dateFin &&
          writeDate(dateDebut) <= fin &&
          writeDate(dateFin) >= debut,
      );
  }
}
