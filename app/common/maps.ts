import { config } from './config.ts';

export interface Located {
  readonly adresse?: string | null;
  readonly ville?: string | null;
  readonly code_postal?: string | null;
}

const shortDirections: Record<string, string> = { ouest: 'O.', est: 'E.' };

/** A map of where a person lives. The map knows streets by their short directions: "1200, rue Ontario E." */
export function getUrlGoogleMaps(personne: Located | null | undefined): string {
  if (!personne) return '';
  const street = (personne.adresse ?? '').replace(
    /(?<=\s)(ouest|est)(?=$|[\s,])/i,
    (direction) => shortDirections[direction.toLowerCase()],
  );
  const place = [street, personne.ville, personne.code_postal || 'QC'].filter(Boolean).join(', ');
  return config.mapUrl + encodeURIComponent(place);
}
