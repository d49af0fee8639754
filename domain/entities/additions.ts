import { fromMonday, isoDay, type Weekday } from '../rules/cycle.ts';
import { nomPrenom } from '../rules/noms.ts';
import { photoParmi } from '../rules/photos.ts';
import { reponseLisible } from '../rules/rapports.ts';
import type { StoredOf, TypeName } from './index.ts';
import { keptDate } from './kept.ts';
import { type TimesOfDay, timesOfDay } from './timesOfDay.ts';

/**
 * What the applications add to the entities of a type; nothing of it is sent or stored.
 * Getters are computed from the stored fields. Plain members are fields that live on the device only: they begin with
 * the value given here, and views follow them.
 */
const adds = <T extends TypeName, A extends object>(_type: T, members: A & ThisType<StoredOf<T> & A>): A =>
  members;

/** What a person is shown with: a stored document, or a picture loaded by itself. */
interface Photo {
  /** Data URL. */
  readonly photo?: string | null;
  /** Base 64. */
  readonly file?: string | null;
}

const personTypes: Readonly<Record<number, string>> = {
  [-5]: 'Référence',
  [-4]: 'Conjoint',
  [-3]: 'Urgence',
  [-1]: 'Enfant',
  1: 'Parent',
  2: 'RSG',
  213: 'Assistante',
  214: 'Remplaçante',
  215: 'Autres (18 ans)',
  229: 'Enfant',
};

/** By `traiter`, from 0. */
const statuses = [
  'Non-reçu',
  'Reçu',
  'Conforme',
  'Correction à effectuer',
  'En attente de correction',
  'Contravention envoyée',
  'Suspendue',
  'Lettre 150 jours',
  'Lettre 120 jours',
  'Renouvelée',
  'Non-conforme',
  'En cours',
  'Mandat-poste',
  'Chèque',
  'Carte de crédit',
  'Dépôt bancaire',
  'Comptant',
  'Chèque encaissé',
  'Complété',
  'Internet',
  'À facturer',
  'Facture envoyée',
  'Payé',
  'Suspendu',
  'Annulé',
  'Dossier incomplet',
] as const;

/** Journal notes are stored with these five characters as references; `#` goes before the braces, whose references hold one. */
const references = [
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['#', '&#35;'],
  ['{', '&#123;'],
  ['}', '&#125;'],
] as const;

const year = 1000 * 60 * 60 * 24 * 365.25;

const daily = <N extends string>(names: (jour: Weekday) => readonly N[]): readonly N[] =>
  fromMonday.flatMap(names);

export const additions = {
  personne: adds('personne', {
    get nomcomplet(): string {
      return nomPrenom(this);
    },
    get initial(): string {
      return (this.prenom?.[0] ?? '') + (this.nom?.[0] ?? '');
    },
    get type_desc(): string {
      return personTypes[this.personne_type_id ?? 0] ?? '';
    },
    /** Whole years. */
    get age(): number | null {
      return this.date_naissance && Math.floor((Date.now() - this.date_naissance.getTime()) / year);
    },
    loadedPhoto: null as Photo | null,
    /** The photo among the person's documents; else the one loaded by itself. */
    get documentPhoto(): Photo | null {
      const { documents } = this as unknown as { documents: (Photo & StoredOf<'documents'>)[] };
      return photoParmi(documents) ?? this.loadedPhoto;
    },
    set documentPhoto(loaded: Photo | null) {
      this.loadedPhoto = loaded;
    },
    /** Made on this screen and not saved yet. */
    isNew: false,
  }),

  documents: adds('documents', {
    /** The content as a picture, in the form of a data URL. */
    get photo(): string | null {
      return this.file && `data:image/${this.type ?? 'PNG'};base64,${this.file}`;
    },
  }),

  /** Withdrawn on the screen: the row counts no more until it is loaded again. */
  horaire: adds('horaire', { supprimer: false }),
  presence_histo: adds('presence_histo', { supprimer: false }),

  journal: adds('journal', {
    /** The note as people read and write it. */
    get noteUnsecure(): string | null {
      if (!this.note) return null;
      return references.reduce((text, [sign, reference]) => text.replaceAll(reference, sign), this.note);
    },
    set noteUnsecure(value: string | null) {
      this.note = value
        ? references.reduce((text, [sign, reference]) => text.replaceAll(sign, reference), value)
        : null;
    },
  }),

  /** An answer of a visit report is a text; these are the ways to read and write it. */
  rapport_visite_resultat_detail: adds('rapport_visite_resultat_detail', {
    get dateValue(): Date | null {
      return this.text_value ? keptDate(this, 'text_value', this.text_value, dayOf) : null;
    },
    set dateValue(value: Date | null) {
      this.text_value = value ? isoDay(value) : '';
    },
    get numericValue(): number {
      return parseFloat(this.text_value ?? '');
    },
    set numericValue(value: number | string | null) {
      const number = parseFloat(String(value));
      if (!Number.isNaN(number)) this.text_value = String(number);
    },
    get boolValue(): boolean {
      return this.text_value === 'true';
    },
    set boolValue(value: unknown) {
      if (typeof value === 'boolean') this.text_value = String(value);
    },
    get displayValue(): string {
      return reponseLisible(this.text_value, this.detail_type);
    },
  }),

  suivi_date: adds('suivi_date', {
    get date_date(): string | null {
      return dashed(this.date);
    },
    get date_reelle_date(): string | null {
      return dashed(this.date_reelle);
    },
    get statut_desc(): string {
      return statuses[this.traiter ?? -1] ?? '';
    },
  }),

  educatrice: timesOfDay(
    daily((jour) => [`${jour}_debut`, `${jour}_fin`] as const),
    'DateTime',
  ),
  installation: Object.defineProperties(
    timesOfDay(
      [
        ...daily((jour) => [`debut_${jour}`, `fin_${jour}`] as const),
        'heure_ouverture',
        'heure_fermeture',
        'collation_am',
        'collation_pm',
        'heure_diner',
        'heure_souper',
      ],
      'DateTime',
    ),
    Object.getOwnPropertyDescriptors(
      timesOfDay(
        ['heure_debut_envoi_absence_sms_remplacement', 'heure_fin_envoi_absence_sms_remplacement'],
        '_to_time',
      ),
    ),
  ) as TimesOfDay<
    | `${'debut' | 'fin'}_${Weekday}`
    | `heure_${'ouverture' | 'fermeture' | 'diner' | 'souper'}`
    | `collation_${'am' | 'pm'}`,
    'DateTime'
  > &
    TimesOfDay<`heure_${'debut' | 'fin'}_envoi_absence_sms_remplacement`, '_to_time'>,
  service: timesOfDay(['heure_debut', 'heure_fin'], 'DateTime'),
};

export type Additions = typeof additions;

const dayOf = (text: string): Date => new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text);

/** `20240315…` gives `2024-03-15`; the server writes an empty date as that of year 1. */
function dashed(text: string | null): string | null {
  const date = text && `${text.slice(0, 4)}-${text.slice(4, 6)}-${text.slice(6, 8)}`;
  return date && date !== '0001-01-01' ? date : null;
}
