import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { Field } from '#kit/fields/field';
import { Stars } from '#kit/fields/stars';
import { writeDay } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { timeNow } from '#kit/timing/clock';
import { today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { config } from '../../../common/config.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { edit } from '../../../layout/edit.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { themes } from './themes.ts';

const isNew = /^new-/;

/** A child's journal of a day: seven ratings and a note, which go to her parents. */
@Component({
  selector: 'app-journal',
  templateUrl: './journal.html',
  styleUrl: './journal.scss',
  imports: [Field, Icon, MatButton, ProblemsOf, Stars],
})
export class Journal {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  private readonly logger = inject(Logger);
  private readonly id = routeParams()['id']!;

  protected readonly themes = themes;
  private readonly ouvert = signal<Entity<'journal'> | null>(null);
  /**
   * What she had written when her page was closed comes back as a row of its own where a colleague has begun the journal
   * since, or another day has: it is shown, and its save joins them.
   */
  protected readonly journal = live(() => {
    const ouvert = this.ouvert();
    if (!ouvert) return null;
    const { personne_id } = ouvert;
    const changes = this.fiche.changes();
    const ofChild = this.datacontext.journal.base.getAllLocalSync({ predicate: { personne_id } });
    return ofChild.find((journal) => changes.includes(journal)) ?? ouvert;
  });
  /** Parents read it. */
  protected readonly mayWrite = signal(false);
  /** The server tells by its answer alone that there is none. */
  protected readonly hasPhoto = signal(true);
  private readonly aujourdhui = signal(today().getTime());
  /** "vendredi 1er janvier" */
  protected readonly jour = computed(() => {
    const date = this.journal()?.date_journal;
    return date ? writeDay(today(0, date), { weekday: 'long', day: 'numeric', month: 'long' }) : '';
  });
  protected readonly isOfAnotherDay = computed(() => {
    const date = this.journal()?.date_journal;
    return !!date && today(0, date).getTime() !== this.aujourdhui();
  });
  protected readonly photo = computed(() => {
    const { personne, personne_id } = this.journal() ?? {};
    if (!personne_id || !this.hasPhoto()) return null;
    return personne?.documentPhoto?.photo ?? config.getPhoto(personne_id, this.security.getModule() ?? '');
  });

  protected readonly fiche = edit({
    title: 'Journal de bord',
    load: () => this.load(),
    saving: () => this.join(),
    cancelled: () => this.afterCancel(),
    back: () => this.navigation.go('/journaux'),
  });

  constructor() {
    onNewDay(() => {
      const isLeftOpen = this.mayWrite() && !this.isOfAnotherDay();
      this.aujourdhui.set(today().getTime());
      // Whoever writes next means the new day, whose journals begin there.
      if (isLeftOpen) this.fiche.leave('/journaux');
    });
  }

  /** With what was written so far. What can't be saved is not sent either. */
  protected async send(): Promise<void> {
    const journal = this.journal();
    if (!journal) return;
    journal.fait = 1;
    // The server says who could not be reached, and the journal then stays to be sent.
    if ((await this.fiche.save()) && this.journal()?.fait === 1)
      this.logger.getLogFn('journal', 'success')('Journal envoyé aux parents');
  }

  private async load(): Promise<void> {
    if (this.ouvert()) return;
    this.mayWrite.set(await this.datacontext.role_personne.mayChange('journal'));
    const journal = isNew.test(this.id) ? await this.today(this.id.replace(isNew, '')) : await this.find();
    if (!journal) {
      this.logger.getLogFn('journal', 'warning')(`Journal introuvable: ${this.id}`);
      return this.fiche.leave('/journaux');
    }
    config.generateNewRandom();
    this.ouvert.set(journal);
  }

  private async find(): Promise<Entity<'journal'> | null> {
    if (!Number.isSafeInteger(Number(this.id))) return null;
    try {
      return await this.datacontext.journal.base.getById(Number(this.id), true);
    } catch (error) {
      this.fiche.leave('/journaux');
      throw new Error(`Erreur en recherchant le journal: ${this.id}; ${(error as Error).message}`, {
        cause: error,
      });
    }
  }

  /** The child's journal of today, or for those who write journals a new one, which only a save keeps. */
  private async today(personne_id: string): Promise<Entity<'journal'> | null> {
    const { base } = this.datacontext.journal;
    const since = today();
    const [known] = await base.getAll({
      forceRemote: true,
      predicate: { and: [{ personne_id }, { date_journal: { ge: since } }] },
      order: 'date_journal',
    });
    if (!known && !(this.mayWrite() && (await this.isChild(personne_id)))) return null;
    const isProvider = this.security.getType() === 'RSG';
    return (
      known ??
      base.create({
        personne_id,
        date_journal: new Date(timeNow()),
        responsable_id: isProvider ? this.security.getMfId() : this.security.getUserId(),
        fait: 0,
      })
    );
  }

  private async isChild(id: string): Promise<boolean> {
    const personne = await this.datacontext.personne.base.getById(id);
    return personne?.personne_type_id === typePersonne.enfant;
  }

  /** The answer to the save brings what the colleague has written, in the one row that stays. */
  private join(): void {
    const [ouvert, journal] = [this.ouvert(), this.journal()];
    if (ouvert === journal) return;
    this.datacontext.journal.base.forget(ouvert!.id!);
    this.ouvert.set(journal);
  }

  private afterCancel(): void {
    const { id } = this.journal() ?? {};
    if (id && !this.datacontext.journal.base.getLocalById(id)) this.navigation.go('/journaux');
  }
}
