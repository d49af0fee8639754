import type { Screens } from './layout/screen.ts';

/** The screen of each route, by the route's name. A route without one says that it is not there yet. */
export const screens: Screens = {
  composants: () => import('./controllers/composants/composants.ts').then((m) => m.Composants),
  allergies: () => import('./controllers/enfants/allergies/allergies.ts').then((m) => m.Allergies),
  journal: () => import('./controllers/enfants/journaux/journal.ts').then((m) => m.Journal),
  journaux: () => import('./controllers/enfants/journaux/journaux.ts').then((m) => m.Journaux),
  csg: () => import('./controllers/enfants/csg/csg.ts').then((m) => m.Csg),
  csgs: () => import('./controllers/enfants/csg/csgs.ts').then((m) => m.Csgs),
  enfant: () => import('./controllers/enfants/dossier/enfant.ts').then((m) => m.Enfant),
  enfants: () => import('./controllers/enfants/liste/enfants.ts').then((m) => m.Enfants),
  dashboard: () => import('./controllers/home/dashboard.ts').then((m) => m.Dashboard),
  fte: () => import('./controllers/horaire/fte/fte.ts').then((m) => m.Fte),
  ft: () => import('./controllers/horaire/ft/ft.ts').then((m) => m.Ft),
  home: () => import('./controllers/home/home.ts').then((m) => m.Home),
  offline: () => import('./controllers/home/offline.ts').then((m) => m.Offline),
  downloadLocally: () => import('./controllers/offline/downloadLocally.ts').then((m) => m.DownloadLocally),
  presence: () => import('./controllers/presence/presence/presence.ts').then((m) => m.Presence),
  presenceemploye: () =>
    import('./controllers/presence/presenceEmploye/presenceEmploye.ts').then((m) => m.PresenceEmploye),
  cumul: () => import('./controllers/report/rapportDuMois.ts').then((m) => m.RapportDuMois),
  liste_remplacement: () => import('./controllers/report/rapportDuMois.ts').then((m) => m.RapportDuMois),
  report: () => import('./controllers/report/report.ts').then((m) => m.Report),
  tableau: () => import('./controllers/presence/tableau/tableau.ts').then((m) => m.Tableau),
  rapportDetail: () => import('./controllers/visite/detail/detail.ts').then((m) => m.RapportDetail),
  rapportListe: () => import('./controllers/visite/liste/liste.ts').then((m) => m.RapportListe),
  rapportSommaire: () => import('./controllers/visite/sommaire/sommaire.ts').then((m) => m.RapportSommaire),
  rapports: () => import('./controllers/visite/rapports/rapports.ts').then((m) => m.Rapports),
};
