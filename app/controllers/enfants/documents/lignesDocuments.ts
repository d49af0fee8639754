import { typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { writeDate, writeDateTime } from '#kit/fields/write';
import type { SentStatus } from '../service/documentSignatureService.ts';

export type Filtre = 'all' | 'signed' | 'unsigned' | 'notrequired';

/** One child's document as its list shows it. */
export interface Ligne {
  /** Of the sheet, the report or the form. */
  readonly id: number;
  readonly documentId: number;
  readonly personneId: string;
  readonly nom: string;
  readonly photo?: string | null;
  readonly initial: string;
  readonly couleur_photo: string | null;
  readonly etat: Exclude<Filtre, 'all'>;
  /** The parent's, as a picture. */
  readonly signature?: string;
  readonly signeLe: string;
  /** Of an incident. */
  readonly date?: string;
  readonly incident?: string;
  readonly parent?: string;
  readonly assurance?: string;
  /** The last weight of an acetaminophen authorisation. */
  readonly poids?: string;
  readonly initiales?: string;
  readonly initialeLe?: string;
  /** How many drugs are signed for. */
  readonly medicaments?: string;
}

/** What the lists are made of. */
export interface Documents {
  readonly fiches?: readonly Entity<'enfant_document_fiche'>[];
  readonly incidents?: readonly Entity<'enfant_document_incident'>[];
  readonly formulaires?: readonly Entity<'enfant_document_detail'>[];
  readonly poids?: readonly Entity<'enfant_document_poids'>[];
  readonly autorisations?: readonly Entity<'enfant_document_autorisation_medicament'>[];
}

/** A stored picture may lack the head of its data address. */
export const imageDe = (picture: string | null | undefined): string | undefined =>
  !picture || picture.startsWith('data:image/') ? picture || undefined : `data:image/png;base64,${picture}`;

export const jourDe = (date: Date | null | undefined): string => (date ? writeDate(date) : '');
export const momentDe = (date: Date | null | undefined): string => (date ? writeDateTime(date) : '');

const envoi = (status: number | null | undefined): string =>
  status === 2 ? 'Envoyé' : status === 1 ? 'Envoi demandé' : 'Non envoyé';

export const poidsDe = (kilos: number | null): string | undefined =>
  kilos ? `${kilos.toLocaleString('fr-CA')} kg` : undefined;

/** What every list shows of a document. */
function commun(document: Entity<'enfant_document'> | null, signature: string | null | undefined) {
  const personne = document?.personne;
  const picture = imageDe(signature);
  return {
    documentId: document?.id ?? 0,
    personneId: document?.personne_id ?? '',
    nom: personne?.nomcomplet ?? '',
    photo: personne?.documentPhoto?.photo,
    initial: personne?.initial ?? '',
    couleur_photo: personne?.couleur_photo ?? null,
    etat: picture ? ('signed' as const) : ('unsigned' as const),
    signature: picture,
  };
}

function lignesFiches(fiches: readonly Entity<'enfant_document_fiche'>[]): Ligne[] {
  return fiches.map(({ id, enfant_document, signature, date_signature }) => ({
    ...commun(enfant_document, signature),
    id: id!,
    signeLe: jourDe(date_signature),
  }));
}

function lignesIncidents(
  incidents: readonly Entity<'enfant_document_incident'>[],
  statuts: readonly SentStatus[],
): Ligne[] {
  const sent = new Map(statuts.map((status) => [status.id, status]));
  return incidents.map((incident) => ({
    ...commun(incident.enfant_document, incident.signature),
    id: incident.id!,
    signeLe: jourDe(incident.date_signature),
    date: momentDe(incident.date),
    incident: incident.description_blessure ?? '',
    parent: envoi(sent.get(incident.id!)?.parent),
    assurance: envoi(sent.get(incident.id!)?.insurance),
  }));
}

function lignesFormulaires(
  formulaires: readonly Entity<'enfant_document_detail'>[],
  poids: readonly Entity<'enfant_document_poids'>[] = [],
): Ligne[] {
  const weights = Map.groupBy(poids, ({ enfant_document_id }) => enfant_document_id);
  return formulaires.map(({ id, enfant_document }) => ({
    ...commun(enfant_document, enfant_document?.signature),
    id: id!,
    signeLe: enfant_document?.signature ? jourDe(enfant_document.date) : '',
    ...dernierPoids(weights.get(enfant_document?.id ?? null) ?? []),
  }));
}

/** Of two weights of one moment the first counts. */
function dernierPoids(
  weights: readonly Entity<'enfant_document_poids'>[],
): Pick<Ligne, 'poids' | 'initiales' | 'initialeLe'> {
  const last = weights.toSorted((a, b) => Number(b.date) - Number(a.date))[0];
  const initiales = imageDe(last?.signature);
  return last ? { poids: poidsDe(last.poids), initiales, initialeLe: initiales && momentDe(last.date) } : {};
}

function lignesMedicaments(
  formulaires: readonly Entity<'enfant_document_detail'>[],
  autorisations: readonly Entity<'enfant_document_autorisation_medicament'>[],
): Ligne[] {
  const drugs = Map.groupBy(autorisations, ({ enfant_document_id }) => enfant_document_id);
  return lignesFormulaires(formulaires).map(({ signature: _, ...ligne }) => {
    const own = drugs.get(ligne.documentId) ?? [];
    const signed = own.filter(({ signature }) => signature).length;
    const etat = !own.length ? 'notrequired' : signed < own.length ? 'unsigned' : 'signed';
    const medicaments = own.length ? `${signed} / ${own.length} signé(s)` : '';
    return { ...ligne, etat, medicaments };
  });
}

export function lignesDe(type: number, documents: Documents, statuts: readonly SentStatus[]): Ligne[] {
  const { fiches = [], incidents = [], formulaires = [], poids = [], autorisations = [] } = documents;
  if (type === typeDocument.assiduite) return lignesFiches(fiches);
  if (type === typeDocument.incident) return lignesIncidents(incidents, statuts);
  if (type === typeDocument.medicament) return lignesMedicaments(formulaires, autorisations);
  return lignesFormulaires(formulaires, poids);
}

export const filtrer = (lignes: readonly Ligne[], filtre: Filtre): readonly Ligne[] =>
  filtre === 'all' ? lignes : lignes.filter(({ etat }) => etat === filtre);
