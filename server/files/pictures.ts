import { categorieDocument } from '#domain/entities/codes';
import { derniere } from '#domain/rules/photos';
import type { Db } from '../db.ts';

/** Somebody's photo, in Base64. */
export const photoOf = (db: Db, personne_id: string | null): string | null | undefined =>
  derniere(db.all('documents', { personne_id, categorie_id: categorieDocument.photo }))?.file;

/** The logo that the house has given itself, in Base64. */
export const logoOf = (db: Db): string | null | undefined =>
  derniere(db.all('documents', { categorie_id: categorieDocument.logo }))?.file;
