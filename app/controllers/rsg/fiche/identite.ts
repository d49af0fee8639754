/*
 * Prepares what the provider's card shows: her particulars, her telephone numbers and her
 * deadlines. The three lists are computed from the person and the home held by the shared Fiche,
 * so they follow both as they arrive or change. The home can come after the person, which is why
 * what is read from it allows for its absence.
 */
import { Component, computed, inject } from '@angular/core';
import { CheckField } from '#kit/fields/check';
import { phonenumber, writeDate } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Fiche } from './fiche.ts';
import { Lignes } from './lignes.ts';
import { type Ligne, adresse, echeance, jour, nomEtat } from './rubriques.ts';

/** Who the provider is, and her deadlines. */
@Component({
  selector: 'app-identite',
  templateUrl: './identite.html',
  styleUrl: './cartes.scss',
  imports: [CheckField, Icon, Lignes],
})
export class Identite {
  protected readonly fiche = inject(Fiche);
  protected readonly phonenumber = phonenumber;

  /**
   * The person must be there before this is read, as `rsg()!` is not checked; the home may still
   * be missing.
   */
  protected readonly lignes = computed((): Ligne[] => {
    const [rsg, milieu] = [this.fiche.rsg()!, this.fiche.milieu()];
    // A line with an empty text stays in the list and is shown as a dash. The places fall back to
    // 0, so without a home the card says 0 for day, evening and night, on three lines that the
    // line breaks in the text separate.
    return [
      { titre: 'Statut', texte: nomEtat(rsg.statut) },
      { titre: 'Naissance', texte: rsg.date_naissance ? writeDate(rsg.date_naissance) : '' },
      { titre: 'Numéro de dossier', texte: rsg.import_key ?? '' },
      ...jour('Début', milieu?.date_reconnaissance),
      { titre: 'Courriel', texte: rsg.usager ?? '', lien: rsg.usager ? `mailto:${rsg.usager}` : undefined },
      ...adresse(milieu),
      { titre: 'Secteur', texte: rsg.secteur ?? '' },
      {
        titre: 'Places totales',
        texte: `${milieu?.place_total ?? 0} (jour)\n${milieu?.place_total_soir ?? 0} (soir)\n${milieu?.place_total_nuit ?? 0} (nuit)`,
      },
    ];
  });
  /**
   * Each number is paired with its icon before the empty ones go: if only `telephone2` is filled,
   * the single entry keeps `fa-phone-square`. This too needs the person to be there.
   */
  protected readonly telephones = computed(() => {
    const { telephone1, telephone2, telephone3 } = this.fiche.rsg()!;
    return [
      { numero: telephone1, icone: 'fa-phone' },
      { numero: telephone2, icone: 'fa-phone-square' },
      { numero: telephone3, icone: 'fa-mobile-screen' },
    ].filter(({ numero }) => numero);
  });
  /**
   * The dates come from two records: insurance, recognition and the evacuation drill from that of
   * the home, the others from that of the provider. Either record may be missing, and its dates
   * are then undefined.
   */
  protected readonly echeances = computed((): Ligne[] => {
    const [rsg, milieu] = [this.fiche.rsg()?.suivi_date_rsg, this.fiche.milieu()?.suivi_date_mf];
    return [
      ...echeance('Empêchement', rsg?.empechement_date_reelle),
      ...echeance('Ass. resp. civile', milieu?.assurance_date_reelle),
      ...echeance('Renouv. recon.', milieu?.reconnaissance_date_reelle),
      ...echeance('Secourisme', rsg?.secourisme_date_reelle),
      ...jour("Exercice d'évacuation", milieu?.evacuation_date_reelle),
      ...jour("Dév. de l'enfant", rsg?.dev_enfant_date),
      ...jour('Rôle RSG', rsg?.role_rsg_date),
      ...jour('Prog. éducatif', rsg?.prog_educ_date),
      ...jour('Santé sécurité', rsg?.securite_date),
      ...jour('Hygiène', rsg?.hygiene_date),
    ];
  });
}
