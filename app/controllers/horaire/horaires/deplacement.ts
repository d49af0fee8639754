import { Injectable, inject, signal } from '@angular/core';
import { typeCode } from '#domain/entities/codes';
import { dayNumber } from '#domain/rules/cycle';
import { Logger } from '../../../common/logger.ts';
import { Planning } from './planning.ts';
import type { Entree } from './semaine.ts';

/** A day of an employee, or of the shifts that wait for somebody. */
interface Case {
  readonly personneId: string | null;
  readonly date: Date;
}
interface Depart extends Case {
  readonly entree: Entree;
}

/** Why a shift can't go there, if so. */
export function refusDe({ entree, ...de }: Depart, vers: Case): string | null {
  if (!entree.horaire)
    return "Cette journée fait partie d'une affectation long terme. Il est impossible de la déplacer.";
  if (vers.personneId && entree.horaire.horaire_remplacement_de?.personne_id === vers.personneId)
    return 'Une personne absente ne peut pas se remplacer elle-même.';
  if (dayNumber(de.date) !== dayNumber(vers.date)) return 'Impossible de déplacer dans une autre journée.';
  return !vers.personneId && entree.horairecode?.type === typeCode.absence
    ? 'Impossible de déplacer une absence dans les journées à affecter.'
    : null;
}

/** Shifts that are dragged from one employee to another, or to and from those that wait for somebody. */
@Injectable()
export class Deplacement {
  private readonly planning = inject(Planning);
  private readonly warn = inject(Logger).getLogFn('horaires', 'warning');
  private depart: Depart | null = null;
  readonly survol = signal<string | null>(null);

  begin(event: DragEvent, depart: Depart): void {
    this.depart = depart;
    event.dataTransfer!.effectAllowed = 'move';
    // Some browsers drag nothing without a text, or with an empty one.
    event.dataTransfer!.setData('text/plain', 'quart');
  }

  over(event: DragEvent, key: string): void {
    if (!this.depart) return;
    event.preventDefault();
    this.survol.set(key);
  }

  end(): void {
    this.depart = null;
    this.survol.set(null);
  }

  async drop(event: DragEvent, vers: Case): Promise<void> {
    const { depart } = this;
    this.end();
    if (!depart) return;
    event.preventDefault();
    const refus = refusDe(depart, vers);
    if (refus) return this.warn(refus);
    if (depart.personneId === vers.personneId) return;
    if (vers.personneId && !(await this.planning.accepte(vers.personneId, vers.date))) return;
    const row = depart.entree.horaire!;
    if (!(await this.planning.assign(row, vers.personneId))) return;
    // Whoever replaces somebody leaves to others what she had at these hours; who does not after all has it again.
    await this.planning.refresh();
    const heures = vers.personneId && this.planning.dejaPrise()(vers.personneId, vers.date, row, row.id);
    if (heures) this.warn(`Cette personne est déjà à l'horaire de ${heures} ce jour-là.`);
  }
}
