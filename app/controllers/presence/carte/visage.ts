import type { Face } from '#kit/avatar/avatar';
import { getPersonneInitiales } from '../../../common/names.ts';
import { color } from '../../../common/texts.ts';
import type { Personne } from '../jour/etat.ts';
import type { Options } from '../jour/options.ts';

/** A person's picture in the frame of her colour, or her initials. */
export function faceOf(personne: Personne, { showCadreCouleur }: Options): Face {
  const { documentPhoto, couleur_photo } = personne;
  return {
    photo: documentPhoto?.photo,
    initials: getPersonneInitiales(personne),
    colour: showCadreCouleur && couleur_photo ? color(couleur_photo) : null,
  };
}
