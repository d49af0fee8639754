import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { SearchBox } from '#kit/fields/searchBox';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { WeekFilter, type WeekRange } from '../../services/filters/weekFilter.ts';
import { type AccessPeriod, type DoorChoice, DoorService, type FoundPerson } from './service/doorService.ts';

export interface Chosen {
  readonly period: AccessPeriod;
  /** None: everybody. */
  readonly person: FoundPerson | null;
}

const every: DoorChoice = { id: -1, description: 'Toutes' };

/** Asks for the week, the door and the person whose accesses are to be listed. */
@Component({
  selector: 'app-door-access-adv-search-modal',
  template: `
    <app-modal [title]="title">
      <app-week-filter (rangeChange)="loadDate($event)" />
      <div class="pills" role="group" aria-label="Portes">
        @for (door of doors(); track door.id) {
          <button
            type="button"
            [attr.aria-pressed]="door.id === chosenDoor().id"
            (click)="chosenDoor.set(door)"
          >
            {{ door.description }}
          </button>
        }
      </div>
      <div class="person">
        <app-search-box focused label="Recherche par nom, prénom, no.puce" delay="1000" [(value)]="term" />
        <button matButton="filled" type="button" [disabled]="!period()" (click)="choose(null)">Tous</button>
      </div>
      @if (loading()) {
        <app-dots />
      } @else {
        <ul class="choices">
          @for (person of persons() ?? []; track person.id) {
            <li>
              <button type="button" (click)="choose(person)">
                {{ person.lastName }} {{ person.firstName }}
                <small>{{ kindOf(person) }}</small>
              </button>
            </li>
          } @empty {
            @if (persons()) {
              <li class="none">Aucun accès cette semaine</li>
            }
          }
        </ul>
      }
    </app-modal>
  `,
  styles: `
    .pills {
      margin: 12px 0;
    }
    .person {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 8px;
      margin-bottom: 8px;
      app-search-box {
        /* What can be searched shows whole. */
        flex: 1 1 320px;
        min-width: 0;
      }
    }
    small,
    .none {
      color: var(--app-quiet);
    }
  `,
  imports: [Dots, MatButton, ModalFrame, SearchBox, WeekFilter],
})
export class DoorAccessAdvSearchModal {
  readonly modal = inject<Modal<{ readonly installationId: number }, Chosen>>(Modal);
  private readonly service = inject(DoorService);

  protected readonly title = this.titleOf();
  protected readonly term = signal('');
  protected readonly chosenDoor = signal(every);
  private readonly doorsOfWeek = signal<readonly DoorChoice[]>([]);
  /** The chosen one counts also in a week in which nobody came to it, and must be seen. */
  protected readonly doors = computed(() => {
    const [chosen, ofWeek] = [this.chosenDoor(), this.doorsOfWeek()];
    const isListed = chosen === every || ofWeek.some(({ id }) => id === chosen.id);
    return [...ofWeek, ...(isListed ? [] : [chosen]), every];
  });
  /** None before the first answer. */
  protected readonly persons = signal<readonly FoundPerson[] | null>(null);
  protected readonly loading = signal(true);
  private readonly week = signal<{ readonly startDate: Date; readonly endDate: Date } | null>(null);
  protected readonly period = computed((): AccessPeriod | null => {
    const week = this.week();
    return (
      week && { doorId: this.chosenDoor().id, ...week, installationId: this.modal.params.installationId }
    );
  });

  constructor() {
    effect(() => {
      const [period, term] = [this.period(), this.term()];
      if (period) untracked(() => void this.find(period, term));
    });
  }

  protected kindOf({ personneTypeId }: FoundPerson): string {
    return { 0: 'Puce', 2: 'Employé' }[personneTypeId] ?? 'Parent';
  }

  protected choose(person: FoundPerson | null): void {
    this.modal.close({ period: this.period()!, person });
  }

  protected loadDate({ start, end }: WeekRange): void {
    const midnight = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());
    this.week.set({ startDate: midnight(start), endDate: midnight(end) });
  }

  /** An answer to an earlier question may come last. A failed one leaves what stands. */
  private async find(period: AccessPeriod, term: string): Promise<void> {
    this.loading.set(true);
    try {
      const [doors, persons] = await Promise.all([
        this.service.getDoors(period),
        this.service.advSearch(term, period),
      ]);
      if (period !== this.period() || term !== this.term()) return;
      this.doorsOfWeek.set(doors);
      this.persons.set(persons);
    } finally {
      if (period === this.period() && term === this.term()) this.loading.set(false);
    }
  }

  private titleOf(): string {
    const { installation } = inject(Datacontext);
    const nom = installation.getLocalById(this.modal.params.installationId)?.nom;
    return ["Recherche d'accès", nom].filter(Boolean).join(' - ');
  }
}
