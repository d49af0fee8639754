import { Injectable, computed, inject, signal } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { isCounted } from '#domain/rules/tailleGroupe';
import { fold, matches } from '#kit/text/fold';
import { pageWidth } from '#kit/media/pageWidth';
import { Datacontext } from '../../../services/datacontext.ts';
import type { Personne } from './etat.ts';
import type { Groupe } from './groupes.ts';
import { Jour } from './jour.ts';

const tous = { id: 'All', nom: 'Tous' } as const;
const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';
/** Every letter. */
const chaqueLettre = 'ALL';

/** Which groups and persons the screen shows. The group chosen last is kept with the user's options. */
@Injectable()
export class Selection {
  private readonly datacontext = inject(Datacontext);
  private readonly jour = inject(Jour);

  /** A group, "All", "AllAlpha" for one list of everybody, or null while nothing was ever chosen. */
  readonly currentGroupe = signal<string | null>(null);
  readonly lettersFilter = [...alphabet];
  readonly currentFilterAlpha = signal('');
  readonly searchText = signal('');

  private readonly tousAlpha = computed(() => ({
    id: 'AllAlpha',
    nom: this.jour.isSchool() ? 'Recherche alphabétique' : 'Tous (ordre alphabétique)',
  }));
  private readonly enfants = computed(() =>
    this.jour.groupes().filter(({ personne_type_id }) => personne_type_id === typePersonne.enfant),
  );

  /** The choices: groups in which somebody is or should be, then everybody. Schools begin with the search. */
  readonly entrees = computed(() => {
    const groupes = this.enfants().filter(
      ({ id, personnes, hasSkipped }) => id && (personnes.length || hasSkipped),
    );
    return this.jour.isSchool() ? [this.tousAlpha(), ...groupes, tous] : [...groupes, tous, this.tousAlpha()];
  });
  readonly filteredGroupName = computed(
    () => this.entrees().find(({ id }) => id === this.currentGroupe())?.nom ?? 'Choisir un groupe',
  );

  /** The cards of groups, each with the persons who pass the filters. */
  readonly groupes = computed<readonly Groupe[]>(() => {
    const chosen = this.currentGroupe();
    const isShown = ({ id, personne_type_id }: Groupe) =>
      personne_type_id === this.jour.filteredPersonneType() &&
      (personne_type_id === typePersonne.employe || chosen === tous.id || (!!id && chosen === id));
    const shown =
      chosen === 'AllAlpha' && this.jour.filteredPersonneType() === -1
        ? [this.alphabetique()]
        : this.jour.groupes().filter(isShown);
    const filter = this.filtrePersonne();
    return shown
      .map((groupe) => (filter ? { ...groupe, personnes: groupe.personnes.filter(filter) } : groupe))
      .filter(({ id, personnes }) => personnes.length || id === 'Emp' || id === 'AllAlpha');
  });

  private readonly alphabetique = computed<Groupe>(() => {
    const personnes = this.enfants().flatMap((groupe) => groupe.personnes);
    return {
      ...this.tousAlpha(),
      personne_type_id: typePersonne.enfant,
      personnes: this.jour.trier()(personnes),
      hasSkipped: false,
    };
  });

  /** Who is shown; nothing when everybody is. A name or a letter finds also those whom the lists leave out. */
  private readonly filtrePersonne = computed<((personne: Personne) => boolean) | null>(() => {
    if (this.currentGroupe() === 'AllAlpha' && this.jour.filteredPersonneType() === -1) {
      const first = this.jour.options().nomPrenomFirst;
      const search = this.searchText().trim();
      if (search) return (personne) => matches(personne.nomcomplet, search);
      const letter = this.currentFilterAlpha();
      if (letter && letter !== chaqueLettre)
        return (personne) => fold(personne[first] ?? '').startsWith(letter.toLowerCase());
    }
    return this.jour.options().showOnlyPersonneContract
      ? (personne) =>
          personne.personne_type_id === typePersonne.employe || isCounted(this.jour.etat(personne))
      : null;
  });

  filtrerGroupe(id: string): void {
    this.select(id);
    this.remember(id, this.datacontext.user_option.getOwn());
  }

  /** From the search to the first group. */
  backToGroups(): void {
    this.currentFilterAlpha.set('');
    const id = this.entrees()[1]?.id;
    if (id) this.filtrerGroupe(id);
  }

  /** Takes up the group chosen last, else the first one of the list when somebody is in it. */
  initialize(): void {
    if (this.jour.filteredPersonneType() !== -1) return;
    const stored = this.currentGroupe() ?? this.datacontext.user_option.getLocal()?.presence_groupe_id;
    const entrees = this.entrees();
    const first = this.jour.isSchool() ? this.tousAlpha() : this.enfants()[0];
    const chosen = entrees.find(({ id }) => id === stored) ?? entrees.find(({ id }) => id === first?.id);
    if (!chosen?.id) return this.currentGroupe.set(null);
    this.select(chosen.id);
    // Who has chosen nothing yet has no options to keep it in.
    this.remember(chosen.id, this.datacontext.user_option.getLocal());
  }

  private select(id: string): void {
    this.currentGroupe.set(id);
    if (id === 'AllAlpha' && this.jour.isSchool() && !this.currentFilterAlpha()) {
      this.currentFilterAlpha.set(pageWidth() < 768 ? chaqueLettre : 'A');
    }
  }

  private remember(id: string, option: Entity<'user_option'> | null): void {
    if (!option || option.presence_groupe_id === id) return;
    option.presence_groupe_id = id;
    // It stays pending after a failure, and goes with the next save.
    this.datacontext.save({ only: [option], inBackground: true }).catch(console.error);
  }
}
