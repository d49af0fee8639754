import {
  Component,
  ElementRef,
  EnvironmentInjector,
  afterNextRender,
  computed,
  inject,
  input,
} from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import { aEpipen } from '#domain/rules/allergies';
import { de, prenomNom } from '#domain/rules/noms';
import { live } from '#kit/entities/live';
import { Avatar } from '#kit/avatar/avatar';
import { writeTime } from '#kit/fields/write';
import { LongPress } from '#kit/gestures/longPress';
import { Icon } from '#kit/icons/icon';
import { shortNames } from '../../../common/names.ts';
import { DeclarationSante } from './declaration.ts';
import { Declarations } from './declarations.ts';
import { Deplacement } from '../saisie/deplacement.ts';
import { type Personne, display, getHoraireCodeByCode } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { type Annonce, Saisie } from '../saisie/saisie.ts';
import { faceOf } from './visage.ts';

/** A person: picture, name, what is known of her today, and her allergies. A tap records an arrival or a departure. */
@Component({
  selector: 'app-carte',
  templateUrl: './carte.html',
  styleUrl: './carte.scss',
  imports: [Avatar, DeclarationSante, Icon, LongPress],
  host: { '[class]': 'situation()', '[class.liste]': '!showPhoto()' },
})
export class Carte {
  protected readonly de = de;
  protected readonly writeTime = writeTime;
  protected readonly deplacement = inject(Deplacement);
  protected readonly saisie = inject(Saisie);
  private readonly jour = inject(Jour);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** That of the application: the card may go, with a tap on it that still has to be recorded. */
  private readonly injector = inject(EnvironmentInjector);
  readonly personne = input.required<Personne>();

  constructor() {
    // Not by the template: it would look after the whole screen before the card's first answer is painted.
    this.element.addEventListener('click', (event) => {
      if ((event.target as Element).closest('.carte')) {
        void this.saisie.clickPersonne(this.personne(), event, this.annonce);
      }
    });
  }

  /** Changes colours alone, which needs no new layout. */
  private readonly annonce: Annonce = (geste) => {
    this.element.classList.add(geste);
    const end = () => this.element.classList.remove(geste);
    // Together with the card's new state, so that the old one never shows in between.
    return () => afterNextRender({ write: end }, { injector: this.injector });
  };

  protected readonly showPhoto = computed(() => this.jour.options().showPhoto);
  protected readonly etat = computed(() => this.jour.etat(this.personne()));
  protected readonly courante = computed(() => this.etat().presenceCourrante);
  protected readonly nom = live(() => {
    const { nomComplet, name1, name2 } = shortNames(this.personne(), this.jour.options().nomPrenomFirst);
    return nomComplet || name1 || name2;
  });
  /** For those who hear it: not shortened. */
  protected readonly entier = live(() => prenomNom(this.personne()));
  protected readonly face = live(() => faceOf(this.personne(), this.jour.options()));
  protected readonly allergies = live(() =>
    this.personne().allergie_personne.map(
      (ligne) =>
        `${ligne.allergie?.description || ligne.note || 'Allergie'}${aEpipen(ligne) ? ' (EpiPen)' : ''}`,
    ),
  );

  protected readonly isSelected = computed(() => this.deplacement.isSelected(this.personne()));
  protected readonly allowEdit = this.jour.allowEdit;
  /** Times and notes open the day's punches. */
  protected readonly hasHeures = computed(() => {
    const { hasHoraireNote, presenceDebutsFins, presenceCourrante } = this.etat();
    return hasHoraireNote || presenceDebutsFins.length > 0 || !!presenceCourrante.start_time;
  });

  protected readonly hasDeclaration = inject(Declarations).isQuestionnaireActive;

  protected readonly situation = computed(() => {
    const { present, absent, attente, sansHoraire, isPresenceConfirmer } = this.etat();
    if (present) return 'present';
    if (absent && isPresenceConfirmer) return 'confirme';
    if (absent) return 'absent';
    if (!attente) return 'parti';
    return sansHoraire && this.personne().personne_type_id === typePersonne.enfant ? 'inconnu' : 'attente';
  });

  /** The letter of the day's code; of a child who is awaited there is none. */
  protected readonly code = computed(() => {
    const { attente, isRemplacement } = this.etat();
    if (!attente) return this.courante();
    const remplacement = isRemplacement && getHoraireCodeByCode(this.jour.horaireCodes(), 'R');
    return remplacement ? display(remplacement) : null;
  });

  /** The state in a word, in the person's gender; where nobody has told it, in a form that fits both. */
  protected readonly mot = live(() => {
    const { sexe } = this.personne();
    const { canEditPresence, currentPresenceInstallation } = this.etat();
    const e = sexe === 'F' ? 'e' : sexe === 'M' ? '' : '(e)';
    return {
      present: `Présent${e}`,
      absent: this.courante().horairecodedescription,
      confirme: this.courante().horairecodedescription,
      parti: canEditPresence ? `Parti${e}` : `Ailleurs : ${currentPresenceInstallation}`,
      inconnu: 'Sans horaire',
      attente: `Attendu${e}`,
    }[this.situation()];
  });
}
