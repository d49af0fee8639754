/** Where a leave request stands, by `demande_employe.statut`; who asks has sent what who answers has received. */
export const getStatutDesc = (code: number | null, isManager: boolean): string =>
  [isManager ? 'Reçue' : 'Envoyée', 'En traitement', 'Accepté', 'Refusé'][code ?? -1] ?? '';
