import { writeNumber } from '#kit/fields/write';

/** What an address looks like that mail can be sent to. */
const email =
  /^(?:[^\s<>()[\]\\.,;:@"]+(?:\.[^\s<>()[\]\\.,;:@"]+)*|"[^"]+")@(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})$/;
export const isEmailValid = (address: string | null | undefined): boolean =>
  !!address && email.test(address.toLowerCase());

/** `-65` gives "-1h05". */
export function minutesToHours(minutes: number): string {
  const length = Math.abs(minutes);
  return `${minutes < 0 ? '-' : ''}${Math.floor(length / 60)}h${String(length % 60).padStart(2, '0')}`;
}

/** Seniority in whole years and the remaining hours: "2 ans, 6h". */
export function anciennete(
  hours: number | null | undefined,
  hoursPerYear: number | null | undefined,
): string {
  if (!hours || !hoursPerYear) return '';
  const years = Math.floor(hours / hoursPerYear);
  const rest = writeNumber(Number((hours % hoursPerYear).toFixed(2)));
  return `${years} an${years > 1 ? 's' : ''}, ${rest}h`;
}

/** Colours are stored with their opacity, as "#FF4788FF". */
export const color = (argb: string | null | undefined): string => argb?.replace('#FF', '#') || '#000';

/** What the boxes "SMS" and "Envoi de courriel" of a file close. Untouched, they are ticked. */
export const sansEnvois =
  'Décoché\u00a0: ni messages de groupe, ni sondages, ni alertes, ni avis. Les documents à signer, les messages sur son compte et les réponses à ses demandes arrivent toujours.';
