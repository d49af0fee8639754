import { Component, computed, inject, input, output } from '@angular/core';
import { droitsDuContact } from '#domain/rules/liens';
import { phonenumber } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { getUrlGoogleMaps } from '../../../../common/maps.ts';
import { color } from '../../../../common/texts.ts';
import { Dossier } from '../dossier.ts';
import type { Porte } from '../../../puces/service/puces.ts';
import type { Contact } from './contacts.ts';

/** A contact: who she is, what she may do, how to reach her, and the doors that her badge opens. */
@Component({
  selector: 'app-carte-contact',
  templateUrl: './carte.html',
  styleUrl: './carte.scss',
  imports: [Icon],
})
export class CarteContact {
  private readonly dossier = inject(Dossier);
  readonly contact = input.required<Contact>();
  readonly portes = input<readonly Porte[]>();
  readonly edit = output();

  /** Parents change nothing but their own picture. */
  protected readonly canOpen = computed(() => {
    const { isOwn, personne } = this.contact();
    return isOwn && (!this.dossier.isParent || this.dossier.isSelf(personne));
  });
  protected readonly cadre = computed(() => {
    const { couleur_photo } = this.contact().personne;
    return this.dossier.showCadreCouleur() && couleur_photo ? color(couleur_photo) : null;
  });
  protected readonly marques = computed(() => {
    const { lien, personne } = this.contact();
    const isOld = this.dossier.bcSwitch().old_contact_system === 1;
    const { vientChercher, urgence } = droitsDuContact(lien, personne, isOld);
    return [
      { text: 'Autorisé', shown: vientChercher },
      { text: 'Urgence', shown: urgence },
      // An untouched box is ticked, which means nothing to who has no address or number.
      { text: 'Notification', shown: !!(personne.email_actif ?? personne.usager) },
      { text: 'SMS', shown: !!(personne.sms_actif ?? personne.telephone3) },
    ].filter(({ shown }) => shown);
  });
  protected readonly telephones = computed(() => {
    const { telephone1, telephone2, telephone3, telephone4 } = this.contact().personne;
    return [
      { icon: 'fa-house', label: 'Maison', numero: telephone1 },
      { icon: 'fa-building', label: 'Travail', numero: telephone2 },
      { icon: 'fa-mobile-screen', label: 'Cellulaire', numero: telephone3 },
      { icon: 'fa-phone', label: 'Autre', numero: telephone4 },
    ].flatMap(({ numero, ...rest }) => (numero ? { ...rest, numero, text: phonenumber(numero) } : []));
  });
  protected readonly rue = computed(() => {
    const { no_civique, adresse, apt } = this.contact().personne;
    return [no_civique, adresse, apt && `apt ${apt}`].filter(Boolean).join(' ');
  });
  protected readonly carte = computed(() => getUrlGoogleMaps(this.contact().personne));
}
