import { inject, untracked } from '@angular/core';
import type { Proprietaire } from '#domain/rules/rapports';
import { Navigation } from '../../common/navigation.ts';

/** Reports are about home daycares that were visited, or about the client's own installations. */
interface Mode {
  readonly isInspection: boolean;
  readonly titre: string;
  /** Addresses of the screens. */
  readonly apercu: string;
  readonly liste: (proprietaireId: string | number | null) => string;
  readonly detail: (rapportId: string) => string;
  readonly sommaire: (rapportId: string) => string;
  /** Whom the reports are about, by the id in an address. */
  readonly proprietaire: (id: string) => Proprietaire;
}

const adresses = (name: string) => ({
  liste: (id: string | number | null) => `/${name}_liste/${id}`,
  detail: (id: string) => `/${name}_detail/${id}`,
  sommaire: (id: string) => `/${name}_sommaire/${id}`,
});

const visite: Mode = {
  isInspection: false,
  titre: 'Rapport de visite',
  apercu: '/rapport_visite',
  ...adresses('rapport_visite'),
  proprietaire: (mf_id) => ({ mf_id }),
};
const inspection: Mode = {
  isInspection: true,
  titre: 'Inspection',
  apercu: '/inspections',
  ...adresses('inspection'),
  proprietaire: (id) => ({ installation_id: Number(id) }),
};

/** The mode of the screen that is being built: its address tells. */
export const currentMode = (): Mode =>
  untracked(inject(Navigation).current).path.includes('inspection') ? inspection : visite;
