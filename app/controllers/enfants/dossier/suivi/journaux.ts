import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Stars } from '#kit/fields/stars';
import { Icon } from '#kit/icons/icon';
import { once } from '../../../../layout/once.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { themes } from '../../journaux/themes.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';

const weekday = new Intl.DateTimeFormat('fr-CA', { weekday: 'short' });
const day = new Intl.DateTimeFormat('fr-CA', { day: '2-digit', month: 'short' });

/** The child's journals, the newest first: three, and more on request. */
@Component({
  selector: 'app-journaux-enfant',
  template: `
    <app-chargement [of]="chargement">
      <h3>Journaux de la semaine</h3>
      @if (journaux().length) {
        <ul>
          @for (journal of journaux(); track journal.id) {
            <li>
              <header>
                <b>{{ dayOf(journal) }}</b>
                @if (journal.fait === 1) {
                  <app-icon name="fa-envelope" label="Envoyé aux parents" />
                }
              </header>
              <div class="themes">
                @for (theme of themes; track theme.field) {
                  <span>
                    <app-icon [name]="theme.icon" />
                    <app-stars readonly [label]="theme.title" [value]="journal[theme.field]" />
                  </span>
                }
              </div>
              @if (journal.noteUnsecure) {
                <p>{{ journal.noteUnsecure }}</p>
              }
            </li>
          }
        </ul>
        @if (journaux().length < total()) {
          <button matButton type="button" (click)="more()">Plus...</button>
        }
      } @else {
        <p>Aucun</p>
      }
    </app-chargement>
  `,
  styles: `
    h3 {
      margin: 0;
      font: var(--mat-sys-title-small);
    }
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      padding: 12px 0;
      border-bottom: 1px solid var(--app-line);
    }
    header {
      display: flex;
      gap: 8px;
    }
    .themes {
      display: flex;
      flex-wrap: wrap;
      gap: 4px 20px;
      margin: 6px 0;
    }
    .themes span {
      display: inline-flex;
      align-items: center;
      gap: 6px;
    }
    p {
      margin: 4px 0 0;
      white-space: pre-line;
    }
  `,
  imports: [ChargementFrame, Stars, Icon, MatButton],
})
export class JournauxEnfant {
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  protected readonly themes = themes;
  protected readonly journaux = signal<readonly Entity<'journal'>[]>([]);
  protected readonly total = signal(0);

  protected readonly chargement = charger(5, async () => {
    const { results, inlineCount } = await this.read(0, 3);
    this.journaux.set(results);
    this.total.set(inlineCount);
  });

  protected readonly more = once(async () => {
    const { results, inlineCount } = await this.read(this.journaux().length, 5);
    this.journaux.update((journaux) => [...new Set([...journaux, ...results])]);
    this.total.set(inlineCount);
  });

  /** "jeu. le 31 déc." */
  protected dayOf({ date_journal: date }: Entity<'journal'>): string {
    return date ? `${weekday.format(date)} le ${day.format(date)}` : '';
  }

  private read(skip: number, take: number) {
    return this.datacontext.journal.getJournauxPersonne(this.dossier.id, skip, take);
  }
}
