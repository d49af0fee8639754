import { typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { statutOf } from '#domain/rules/autorisations';
import { imageDe, jourDe, momentDe, poidsDe } from '../../documents/lignesDocuments.ts';
import type { ASigner } from '../../service/documentSignatureService.ts';

type Detail = Entity<'enfant_document_detail'>;
type Fiche = Entity<'enfant_document_fiche'>;
type Incident = Entity<'enfant_document_incident'>;
type Poids = Entity<'enfant_document_poids'>;
type Autorisation = Entity<'enfant_document_autorisation_medicament'>;

/** A document that a parent signs, as the lists of a child's file show it. */
export interface Ligne {
  readonly id: string;
  /** What its signing page is asked for. */
  readonly aSigner: Omit<ASigner, 'personneId' | 'parentId'>;
  readonly titre: string;
  /** The signature as a picture. */
  readonly image?: string;
  /** When it was signed, as `YYYY-MM-DD`. */
  readonly date: string;
  /** Of an incident, `YYYY-MM-DD HH:mm`. */
  readonly moment?: string;
  readonly incident?: Incident;
  readonly poids?: string;
  readonly initiales?: string;
  readonly initialeLe?: string;
  /** A weight that no parent has confirmed yet. */
  readonly isWithoutInitiales?: boolean;
  readonly echeance?: string;
  readonly instructions?: string | null;
  readonly statut?: string;
}

const others: readonly (number | null)[] = [
  typeDocument.acetaminophene,
  typeDocument.assiduite,
  typeDocument.incident,
  typeDocument.medicament,
];
type TitleOf = (type: number | null) => string;

/** The protocols and forms that have no list of their own. */
export const documentsOf = (details: readonly Detail[], titleOf: TitleOf): readonly Ligne[] =>
  details
    .filter(({ enfant_document: document }) => document && !others.includes(document.enfant_document_type_id))
    .map((detail) => documentOf(detail, titleOf))
    .sort((a, b) => a.titre.localeCompare(b.titre, 'fr') || b.date.localeCompare(a.date));

function documentOf({ id, enfant_document }: Detail, titleOf: TitleOf): Ligne {
  const { id: enfantDocumentId, date, signature, enfant_document_type_id } = enfant_document!;
  const image = imageDe(signature);
  return {
    id: String(id),
    aSigner: { enfantDocumentId: enfantDocumentId! },
    titre: titleOf(enfant_document_type_id),
    image,
    date: image ? jourDe(date) : '',
  };
}

/** The newest first. */
export const incidentsOf = (incidents: readonly Incident[]): readonly Ligne[] =>
  incidents
    .map((incident) => ({
      id: String(incident.id),
      aSigner: {
        enfantDocumentId: incident.enfant_document_id!,
        enfantDocumentIncidentId: incident.id!,
      },
      titre: incident.description_blessure ?? '',
      image: imageDe(incident.signature),
      date: jourDe(incident.date_signature),
      moment: momentDe(incident.date),
      incident,
    }))
    .sort((a, b) => b.moment.localeCompare(a.moment));

/** The latest period first. Who has changed installation has a sheet of each, with its name. */
export function fichesOf(fiches: readonly Fiche[], titleOf: TitleOf): readonly Ligne[] {
  const hasMoved = new Set(fiches.map(({ installation_id }) => installation_id ?? null)).size > 1;
  const lieuOf = ({ installation }: Fiche) => (hasMoved && installation ? `, ${installation.nom}` : '');
  return fiches
    .map((fiche) => ({
      id: String(fiche.id),
      aSigner: { enfantDocumentId: fiche.enfant_document_id!, enfantDocumentFicheId: fiche.id! },
      titre:
        fiche.date_debut && fiche.date_fin
          ? `${jourDe(fiche.date_debut)} au ${jourDe(fiche.date_fin)}${lieuOf(fiche)}`
          : titleOf(typeDocument.assiduite),
      image: imageDe(fiche.signature),
      date: jourDe(fiche.date_signature),
    }))
    .sort((a, b) => b.titre.localeCompare(a.titre, 'fr'));
}

/** With the child's last weight, which the parent initials. */
export const acetaminopheneOf = (
  details: readonly Detail[],
  poids: readonly Poids[],
  titleOf: TitleOf,
): readonly Ligne[] =>
  details
    .filter(({ enfant_document }) => enfant_document?.enfant_document_type_id === typeDocument.acetaminophene)
    .map((detail) => {
      const last = parDate(poids).find((one) => one.enfant_document_id === detail.enfant_document_id);
      return { ...documentOf(detail, titleOf), ...(last && poidsOf(last)) };
    })
    .sort((a, b) => b.date.localeCompare(a.date));

const parDate = (poids: readonly Poids[]) => poids.toSorted((a, b) => Number(b.date) - Number(a.date));
const poidsOf = ({ poids, date, signature }: Poids) => ({
  poids: poidsDe(poids),
  initiales: imageDe(signature),
  initialeLe: signature ? momentDe(date) : '',
  isWithoutInitiales: !signature,
});

/** All weights of a document, the newest first. */
export const historiquePoids = (poids: readonly Poids[]): readonly Ligne[] =>
  parDate(poids).map((one) => ({
    id: String(one.id),
    aSigner: { enfantDocumentId: one.enfant_document_id! },
    titre: '',
    date: '',
    ...poidsOf(one),
  }));

export const autorisationsOf = (
  autorisations: readonly Autorisation[],
  { date_depart }: Pick<Entity<'personne'>, 'date_depart'>,
  today: Date,
): readonly Ligne[] =>
  autorisations
    .toSorted((a, b) => a.id! - b.id!)
    .map((autorisation) => ({
      id: String(autorisation.id),
      aSigner: { enfantDocumentId: autorisation.enfant_document_id! },
      titre: autorisation.medicament_description ?? '',
      image: imageDe(autorisation.signature),
      date: jourDe(autorisation.signature_date),
      echeance: echeanceOf(autorisation),
      instructions: autorisation.instructions,
      statut: statutOf(autorisation, date_depart, today),
    }));

type Duree = Pick<Autorisation, 'autorisation_debut' | 'autorisation_fin' | 'autorisation_fin_frequentation'>;

export function echeanceOf({
  autorisation_debut: debut,
  autorisation_fin: fin,
  autorisation_fin_frequentation: jusquAuDepart,
}: Duree): string {
  if (!debut) return '';
  if (fin) return jusquAuDepart ? '' : jourDe(fin);
  return jusquAuDepart ? 'Fin de fréquentation' : '';
}

/** Red: not to be given any more; orange: not yet. */
export const couleursStatut: Readonly<Record<string, 'non' | 'attente' | 'oui'>> = {
  Révoquée: 'non',
  Échu: 'non',
  'Sans signature': 'attente',
  'Non effectif': 'attente',
  Autorisée: 'oui',
};
