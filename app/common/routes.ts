import { type Role, roles } from '#domain/rules/roles';

/** One place where a screen is offered: the same address may stand in a menu and in a section. */
export interface Route {
  /** `:name` takes one segment of the address, `:name?` may be missing; `:name<jour>` must have that form (`forms`). */
  readonly url: string;
  /** With "#" a view of the desktop host, with "@" a page of the shell, with "!" a modal of the shell. */
  readonly name: string;
  /** The area of the screen under `controllers/`. */
  readonly folder?: string;
  readonly config: { readonly title?: string; readonly settings: RouteSettings };
}

interface RouteSettings {
  /** Name of the route group. */
  readonly group?: string;
  /** Place in the group's menu; without it the entry is in no menu. */
  readonly nav?: number;
  /** The section under which a menu screen lists the entry, with its label there. */
  readonly section?: string;
  readonly label?: string;
  /** Takes the place of `:param` when a menu screen opens the entry. */
  readonly urlParam?: string;
  readonly id?: string;
  readonly iconClass?: string;
  /** Any one of these role ids opens the entry; none: everybody. */
  readonly permissions: readonly string[];
  readonly online: boolean;
  readonly offline: boolean;
  /** Client types that see the entry, separated by commas. */
  readonly restrictedTo?: string;
  readonly hideMobile?: boolean;
  readonly hideBureau?: boolean;
  readonly hideWeb?: boolean;
  /** Types of children's documents of which one must be active for the client. */
  readonly docEnfantMustBeActivated?: readonly number[];
}

/** A screen of this application; views of the desktop host, pages and modals of the shell open by their names. */
export const hasAddress = ({ name }: Route): boolean => !/[#@!]/.test(name);

export interface RouteGroup {
  readonly id: number;
  readonly name: string;
  readonly order: number;
  readonly iconClass?: string;
}

/** The menus. */
export const groups = {
  today: { id: 1, name: 'Auj.', order: 1, iconClass: 'fa-calendar-day' },
  enfant: { id: 2, name: 'Enfant', order: 2, iconClass: 'fa-child' },
  employe: { id: 3, name: 'Employé', order: 3, iconClass: 'fa-user-friends' },
  rsg: { id: 4, name: 'RSG', order: 4, iconClass: 'fa-female' },
  rapport: { id: 5, name: 'Rapport', order: 5, iconClass: 'fa-file-download' },
  administration: { id: 6, name: 'Réglages', order: 99, iconClass: 'fa-cog' },
  empty: { id: 7, name: ' ', order: 9999 },
  ziv: { id: 8, name: 'ZIV', order: 6, iconClass: 'fa-building' },
  tv: { id: 9, name: 'TV', order: 7, iconClass: 'fa-tv' },
} as const satisfies Record<string, RouteGroup>;

export const routeGroups: readonly RouteGroup[] = Object.values(groups);

type Settings = Partial<Omit<RouteSettings, 'group' | 'permissions'>> & {
  readonly roles?: readonly Role[];
};

function route(
  url: string,
  view: string,
  title: string,
  group: keyof typeof groups | null,
  { roles: keys = [], online = true, offline = false, ...settings }: Settings = {},
): Route {
  const [name, folder] = view.split('/').reverse();
  const permissions = keys.map((key) => roles[key]);
  const groupName = group ? groups[group].name : undefined;
  return {
    url,
    name,
    folder,
    config: {
      title: title || undefined,
      settings: { group: groupName, permissions, online, offline, ...settings },
    },
  };
}

/** Every entry, in the order that decides which one an address opens and that breaks ties in a menu. */
// prettier-ignore
export const routes: readonly Route[] = [
  route('@TVMessage', '@TVMessage', 'Messages', 'tv', { nav: 1, roles: ['tv'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-message-lines' }),
  route('@TVAlert', '@TVAlert', 'Alertes', 'tv', { nav: 2, roles: ['tv'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-bell-on' }),
  route('@TVMenu', '@TVMenu', 'Menus', 'tv', { nav: 3, roles: ['tv'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-utensils' }),
  route('@TVPhoto', '@TVPhoto', 'Photos', 'tv', { nav: 4, roles: ['tv'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-images' }),
  route('@TVBirthday', '@TVBirthday', 'Anniversaires', 'tv', { nav: 5, roles: ['tv'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-cake-candles' }),
  route('@TVScreens', '@TVScreens', 'Écrans', 'tv', { nav: 6, roles: ['tv'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-tv' }),
  route('/accueil', 'home/dashboard', 'Accueil', 'today', { nav: 1, roles: ['accueil'], iconClass: 'fa-home' }),
  route('/', 'home/home', 'Accueil', null),
  route('/demande_employe', 'employes/demandeConges', 'Congés', 'employe', { nav: 3, roles: ['demandes'], restrictedTo: 'CPE', iconClass: 'fa-question-circle' }),
  route('/gestiontemps', 'horaire/ft', 'F. de temps', 'employe', { nav: 11, roles: ['gestionTemps', 'bureau'], restrictedTo: 'CPE', iconClass: 'fa-user-clock' }),
  route('/ft/:date<jour>', 'horaire/fte', 'Feuille de temps', 'employe', { roles: ['gestionTemps'], restrictedTo: 'CPE' }),
  route('/sms', 'ziv/zivCommunication', 'zivCommunication', 'ziv', { section: 'Communication', roles: ['admin'], restrictedTo: 'CPE,ECOLE', label: 'Envoi de sms', iconClass: 'fa-sms' }),
  route('/sms', 'ziv/zivCommunication', 'Envoi de sms', 'ziv', { nav: 5, roles: ['admin', 'bureau'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-sms' }),
  route('/groupContacts', 'ziv/groupContacts', '', 'administration', { section: 'Communication', roles: ['admin'], restrictedTo: 'CPE,ECOLE', hideMobile: true, label: 'Groupe de contacts', iconClass: 'fa-users' }),
  route('/dummy_PuceView', '#PuceView', 'Liste des puces', 'ziv', { nav: 5, roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-microchip' }),
  route('/dummy_ReportAlerteCovidView', '#ReportAlerteCovidView', 'Rapport COVID-19', 'ziv', { nav: 9, roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-clipboard-list-check' }),
  route('/dummy_PresenceEmployeHistoView', '#PresenceEmployeHistoView', 'Historique des présences', 'employe', { nav: 10, roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-history' }),
  route('/dummy_HoraireView', '#HoraireView', 'Horaire', 'employe', { nav: 6, roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-calendar-alt' }),
  route('/dummy_DispoView', '#DispoView', 'Disponibilités', 'employe', { nav: 7, roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-list' }),
  route('/dummy_AppelRemplacementView', '#AppelRemplacementView', "Registre d'appel", 'employe', { nav: 8, roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-phone-square' }),
  route('/listeRappel/:employe?/:year<nombre>?/:month<nombre>?/:day<nombre>?', 'horaire/horaires', 'Liste de rappel', 'employe', { roles: ['listerappel'] }),
  route('/listeRappel', 'horaire/horaires', 'L. rappel', 'employe', { nav: 9, roles: ['listerappel'], iconClass: 'fa-list' }),
  route('/dummy_SyndicatView', '#SyndicatView', 'Ancienneté', 'ziv', { section: 'Employés', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-users' }),
  route('/liste_rappel/:id<nombre>', 'horaire/listeRappel', 'Liste de rappel', 'employe', { roles: ['listerappel'] }),
  route('/remplace', 'horaire/remplace', 'Remplacer', 'employe', { nav: 9, roles: ['listerappel'], iconClass: 'fa-phone' }),
  route('/dummy_HorairecodeView', '#HorairecodeView', "Codes d'horaire", 'ziv', { section: 'Employés', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-calendar-alt' }),
  route('/dummy_DiplomeView', '#DiplomeView', 'Diplômes', 'ziv', { section: 'Employés', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-diploma' }),
  route('/dummy_FonctionView', '#FonctionView', 'Fonctions', 'ziv', { section: 'Employés', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-transporter' }),
  route('/dummy_AppelRaisonView', '#AppelRaisonView', 'Raisons', 'ziv', { section: 'Employés', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-phone-square' }),
  route('/dummy_StatutEmploiView', '#StatutEmploiView', "Statuts d'emploi", 'ziv', { section: 'Employés', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-house-leave' }),
  route('/signatures', 'enfants/fa', 'Signatures', 'enfant', { nav: 7, roles: ['fiche'], restrictedTo: 'CPE', iconClass: 'fa-file-signature' }),
  route('/r_enfant', 'report/report', 'Rapport', 'enfant', { nav: 99, roles: ['admin', 'bureau'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-file-alt' }),
  route('/r_employe', 'report/report', 'Rapport', 'employe', { nav: 99, roles: ['admin', 'bureau'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-file-alt' }),
  route('/cumul', 'report/cumul', 'Cumul des heures', 'employe', { nav: 100, roles: ['CumulHeure'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-clock' }),
  route('/liste_remplacement', 'report/liste_remplacement', 'Remplacements', 'employe', { nav: 101, roles: ['ListeRemplacement'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-exchange' }),
  route('/secourismes', 'employes/secourismes', 'Secourismes', 'employe', { nav: 97, roles: ['admin', 'bureau'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-first-aid' }),
  route('/empechements', 'employes/empechements', 'Empêchements', 'employe', { nav: 98, roles: ['admin', 'bureau'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-gavel' }),
  route('/redirect/:page', 'admin/redirect', 'redirect', null, { online: false }),
  route('/aide', 'support/accueil', 'Besoin aide', 'administration'),
  route('/kbs', 'support/kbs', 'Base de connaissance', 'administration'),
  route('/faqs', 'support/faqs', 'FAQ', 'administration'),
  route('/votes', 'support/votes', 'Vote', 'administration'),
  route('/demandes', 'support/demandes', '', 'administration'),
  route('/kb/:id/:search?', 'support/kb', '', 'administration'),
  route('/demande/:id/:search?', 'support/demande', '', 'administration'),
  route('/admin/:type?', 'admin/admin', 'Utilisateurs', 'administration', { roles: ['adminTolvanex', 'admin'] }),
  route('/settingsMenu', 'admin/settingsMenu', 'Paramètres', 'administration', { nav: 5, iconClass: 'fa-cog' }),
  route('/parametre', 'admin/parametre', 'Paramètres', 'administration', { section: 'Général', label: 'Paramètres généraux', iconClass: 'fa-cog' }),
  route('!SettingsPage', '!SettingsPage', 'Sécurité', 'administration', { section: 'Général', roles: ['admin'], iconClass: 'fa-shield-check' }),
  route('/table/:param', 'admin/table', 'Groupes', 'ziv', { section: 'Enfants', roles: ['admin'], urlParam: 'groupe', id: 'Groups', iconClass: 'fa-users' }),
  route('/table/:param', 'admin/table', 'Liste des allergies', 'ziv', { section: 'Enfants', roles: ['admin'], urlParam: 'allergie', id: 'Allergies', label: 'Allergies', iconClass: 'fa-allergies' }),
  route('/table/:param', 'admin/table', "Groupe d'âges", 'ziv', { section: 'Enfants', roles: ['admin'], urlParam: 'groupe_age', id: 'AgeGroups', label: "Groupes d'âge", iconClass: 'fa-users-class' }),
  route('/table/:param', 'admin/table', 'Médicaments', 'ziv', { section: 'Enfants', roles: ['admin'], urlParam: 'medicament', id: 'Drugs', iconClass: 'fa-prescription-bottle-alt' }),
  route('/table/:param', 'admin/table', 'Fériés', 'ziv', { section: 'Service de garde', roles: ['admin'], urlParam: 'ferie', id: 'Holidays', label: 'Fériés et jours de fermeture', iconClass: 'fa-calendar-day' }),
  route('/table/:param', 'admin/table', 'Services', 'ziv', { section: 'Enfants', roles: ['admin'], urlParam: 'service', id: 'Services', iconClass: 'fa-list' }),
  route('/installation', 'admin/table', 'Installations', 'ziv', { section: 'Service de garde', roles: ['admin'], restrictedTo: 'CPE,ECOLE', id: 'Installations', iconClass: 'fa-building' }),
  route('/dummy_AlerteCovidView', '#AlerteCovidView', 'Alerte COVID-19', 'ziv', { section: 'Service de garde', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-bell-on' }),
  route('/dummy_RapportVisiteChoixView', '#RapportVisiteChoixView', 'Réponses personnalisées', 'ziv', { section: 'Service de garde', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-clipboard-list-check' }),
  route('/dummy_SuiviView', '#SuiviView', 'Suivis', 'ziv', { section: 'Service de garde', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-calendar-star' }),
  route('/dummy_ListeRappelParamView', '#ListeRappelParamView', 'Paramètres', 'ziv', { section: 'Service de garde', roles: ['bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-cog' }),
  route('/users', 'admin/admin', 'Utilisateurs', 'administration', { nav: 1, roles: ['adminTolvanex', 'admin'], iconClass: 'fa-users-cog' }),
  route('/connexions', 'admin/connexion', 'Connexions', 'administration', { nav: 1, roles: ['adminTolvanex', 'admin'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-user-shield' }),
  route('/smsusage', 'admin/messages', 'Historique des SMS', 'ziv', { nav: 5, roles: ['adminTolvanex', 'admin', 'bureau'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-history' }),
  route('/accessHistory', 'door/accessHistory', 'Historique des accès', 'ziv', { nav: 6, roles: ['admin'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-key' }),
  route('/synchroDataInterne', 'admin/synchroDataInterne', 'Exportations', 'ziv', { nav: 7, roles: ['admin'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-exchange' }),
  route('/batch', 'admin/batch', 'Traitements en lot', 'ziv', { nav: 7, roles: ['admin'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-magic' }),
  route('/information', 'admin/information', 'Informations sur le service de garde', 'administration', { section: 'Service de garde', roles: ['admin'], iconClass: 'fa-map-marked-alt' }),
  route('/paramEvents', 'parameters/paramEvents', 'Événements', 'administration', { section: 'Service de garde', roles: ['admin'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-calendar-times' }),
  route('/inspectionParametres', 'admin/inspectionParametres', "Rapports d'inspection", 'administration', { section: 'Service de garde', roles: ['admin'], restrictedTo: 'CPE,ECOLE,BC', hideMobile: true, iconClass: 'fa-clipboard-list-check' }),
  route('/information/:section', 'admin/information', 'Information générale', 'administration', { roles: ['admin'] }),
  route('/tableau', 'presence/tableau', 'Tableaux de présence', 'administration', { section: 'Système', roles: ['admin'], restrictedTo: 'CPE', label: 'Tableaux de présences', iconClass: 'fa-broadcast-tower' }),
  route('/door', 'door/door', "Modèle d'accès", 'administration', { section: 'Système', roles: ['admin'], restrictedTo: 'CPE,ECOLE', hideMobile: true, iconClass: 'fa-key' }),
  route('/integration', 'admin/integration', 'Intégrations', 'administration', { nav: 3, roles: ['admin'], iconClass: 'fa-link' }),
  route('/smsParametres', 'admin/smsParametres', "Confirmation d'absence et proposition de place automatisée", 'administration', { section: 'Communication', roles: ['adminTolvanex', 'admin'], restrictedTo: 'CPE', iconClass: 'fa-sms' }),
  route('/emailTemplate', 'ziv/emailTemplate', '', 'administration', { section: 'Communication', roles: ['admin'], restrictedTo: 'CPE,ECOLE', hideMobile: true, label: 'Modèles de courriel', iconClass: 'fa-envelope' }),
  route('/alerteParametres', 'admin/alerteParametres', 'Alertes', 'administration', { section: 'Communication', roles: ['adminTolvanex', 'admin'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-bell' }),
  route('/visite', 'visite/visitecal', 'Calendrier', 'today', { nav: 3, roles: ['rapport_visite'], offline: true, iconClass: 'fa-calendar' }),
  route('/inspections', 'visite/rapports', 'Inspections', 'today', { nav: 3, roles: ['inspection'], offline: true, iconClass: 'fa-clipboard-list-check' }),
  route('/inspection_detail/:id', 'visite/rapportDetail', 'Inspection', 'today', { roles: ['inspection'], offline: true }),
  route('/inspection_sommaire/:id', 'visite/rapportSommaire', 'Inspection', 'today', { roles: ['inspection'], offline: true }),
  route('/inspection_liste/:id<nombre>', 'visite/rapportListe', 'Inspection', 'today', { roles: ['inspection'], offline: true }),
  route('/rapport_visite', 'visite/rapports', 'Rapport de visite', 'today', { nav: 3, roles: ['rapport_visite'], offline: true, iconClass: 'fa-clipboard-list-check' }),
  route('/rapport_visite_detail/:id', 'visite/rapportDetail', 'Rapport de visite', 'today', { roles: ['rapport_visite'], offline: true }),
  route('/rapport_visite_sommaire/:id', 'visite/rapportSommaire', 'Rapport de visite', 'today', { roles: ['rapport_visite'], offline: true }),
  route('/rapport_visite_liste/:id', 'visite/rapportListe', 'Rapport de visite', 'today', { roles: ['rapport_visite'], offline: true }),
  route('/reglement', 'visite/reglement', 'Règlement', 'today', { nav: 4, roles: ['rapport_visite'], offline: true, iconClass: 'fa-book' }),
  route('/rsgs', 'rsg/rsgs', 'RSG', 'rsg', { nav: 4, roles: ['rapport_visite'], offline: true, iconClass: 'fa-female' }),
  route('/rsg/:id/:callback?/:resultat?', 'rsg/rsg', 'RSG', 'rsg', { roles: ['rapport_visite'], offline: true }),
  route('/current_rsg', 'rsg/rsg', 'Mon dossier', 'rsg', { nav: 5, roles: ['RsgDeMerlune'], iconClass: 'fa-female' }),
  route('/presence', 'presence/presence', 'Présence', 'today', { nav: 2, roles: ['presence', 'presence_employe'], offline: true, iconClass: 'fa-user-clock' }),
  route('/email', 'ziv/emails', 'Envoi de courriels', 'ziv', { nav: 2, roles: ['admin', 'bureau'], restrictedTo: 'CPE,ECOLE', hideMobile: true, iconClass: 'fa-envelope' }),
  route('/employeMenu', 'employes/employeMenu', 'Pas utilisé', 'employe', { restrictedTo: 'X-ZIV-BUREAU' }),
  route('/horaireMenu', 'horaire/horaireMenu', 'Horaire', 'employe', { restrictedTo: 'X-ZIV-BUREAU' }),
  route('/presenceFtMenu', 'horaire/presenceFtMenu', 'Temps', 'employe', { restrictedTo: 'X-ZIV-BUREAU' }),
  route('/puces', 'ziv/pucesMenu', 'Puces', 'ziv', { restrictedTo: 'X-ZIV-BUREAU' }),
  route('/portes', 'ziv/portesMenu', 'Portes', 'ziv', { restrictedTo: 'X-ZIV-BUREAU' }),
  route('/paramsdg', 'admin/paramsdg', 'Listes', 'administration', { nav: 2, roles: ['adminTolvanex', 'admin'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-list' }),
  route('/enfants', 'enfants/enfants', 'Liste', 'enfant', { nav: 1, roles: ['enfant'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-child' }),
  route('/base', 'base/base', 'Base', 'today', { roles: ['admin'], restrictedTo: 'CPE,ECOLE' }),
  route('/chat', 'ziv/chat', 'Messagerie', 'today', { nav: 7, restrictedTo: 'CPE,ECOLE,BC,NOTPARENT', hideMobile: true, iconClass: 'fa-comments' }),
  route('/csgs', 'enfants/csgs', 'CSG', 'enfant', { roles: ['enfant'] }),
  route('/csg/:id', 'enfants/csg', 'CSG', 'enfant', { roles: ['enfant'] }),
  route('/employes', 'employes/employes', 'Liste', 'employe', { nav: 1, roles: ['employe'], restrictedTo: 'CPE', iconClass: 'fa-user' }),
  route('/offline', 'home/offline', 'Offline', null, { offline: true }),
  route('/download_locally', 'offline/downloadLocally', 'Passer en mode hors-connexion', 'empty', { nav: 1, roles: ['presence', 'rapport_visite', 'inspection'], iconClass: 'fa-cloud-download' }),
  route('/enfant/:id', 'enfants/enfant', 'Enfant', 'enfant', { roles: ['enfant'], restrictedTo: 'CPE,ECOLE' }),
  route('/employe/:id/:back?/:menu?/:year?/:month?', 'employes/employe', 'Employé', 'employe', { roles: ['employe'], restrictedTo: 'CPE,ECOLE' }),
  route('/allergies', 'enfants/allergies', 'Allergies', 'today', { nav: 6, roles: ['allergie'], iconClass: 'fa-utensils' }),
  route('/role/:id', 'admin/role', 'Roles', 'administration', { roles: ['adminTolvanex', 'admin'] }),
  route('/horaire/:personneId?', 'horaire/horaire', 'Horaire', 'employe', { roles: ['horaire'], online: false }),
  route('/horaire', 'horaire/horaire', 'Horaire', 'employe', { section: 'Horaire', roles: ['horaire'], iconClass: 'fa-calendar-alt' }),
  route('/horaire', 'horaire/horaire', 'Horaire', 'employe', { nav: 5, roles: ['horaire'], hideBureau: true, iconClass: 'fa-calendar-alt' }),
  route('/horaire', 'horaire/horaire', 'Horaire mobile', 'employe', { nav: 5, roles: ['horaire', 'bureau'], restrictedTo: 'ZIV-BUREAU', iconClass: 'fa-calendar-alt' }),
  route('/journaux', 'enfants/journaux', 'Journal de bord', 'today', { nav: 4, roles: ['journal'], iconClass: 'fa-grin-alt' }),
  route('/journal/:id<journal>', 'enfants/journal', 'Journal', 'today', { roles: ['journal'] }),
  route('/horaireEnfant', 'enfants/horaireEnfant', 'Horaire', 'enfant', { nav: 6, roles: ['admin'], restrictedTo: 'CPE', iconClass: 'fa-calendar' }),
  route('/dummy_PresenceHistoView', '#PresenceHistoView', 'Historique des présences', 'enfant', { nav: 6, roles: ['bureau'], restrictedTo: 'ECOLE-BUREAU', iconClass: 'fa-history' }),
  route('/horaireEnfantEcole', 'enfants/horaireEnfantEcole', 'Horaire des enfants', 'enfant', { nav: 5, roles: ['enfant'], restrictedTo: 'ECOLE', iconClass: 'fa-calendar' }),
  route('/horaireEnfantEcole/:id?', 'enfants/horaireEnfantEcole', 'Horaire des enfants', null, { roles: ['enfant'], restrictedTo: 'ECOLE' }),
  route('/history_leave', 'presence/historyLeave', 'Historique des départs', 'enfant', { nav: 3, roles: ['admin'], restrictedTo: 'ECOLE', hideMobile: true, iconClass: 'fa-history' }),
  route('/history_leave', 'presence/historyLeave', 'Historique des départs', 'enfant', { section: 'Historique', roles: ['admin'], restrictedTo: 'ECOLE', iconClass: 'fa-history' }),
  route('/horairee/:source?/:start<jour>?/:end<jour>?', 'enfants/horaireEnfant', 'Horaire des enfants', null, { roles: ['admin'], restrictedTo: 'CPE' }),
  route('/stats/:source?/:start<jour>?/:end<jour>?', 'presence/analyse', 'Analyse des présences', 'enfant', { roles: ['admin'], restrictedTo: 'CPE' }),
  route('/historyMove', 'presence/historyMove', 'Déplacements', 'enfant', { nav: 2, roles: ['admin'], restrictedTo: 'CPE,ECOLE', iconClass: 'fa-random' }),
  route('/analyse', 'presence/analyse', 'Analyse', 'enfant', { nav: 2, roles: ['admin', 'bureau'], restrictedTo: 'CPE', iconClass: 'fa-chart-line' }),
  route('/histo_presence_enfant', 'presence/presenceHistoEnfant', 'Historique', 'enfant', { nav: 3, roles: ['admin', 'bureau'], restrictedTo: 'CPE', iconClass: 'fa-history' }),
  route('/analyse_presence', 'enfants/analysePresence', 'Analyse des présences', 'enfant', { nav: 1, roles: ['admin'], restrictedTo: 'ECOLE', hideMobile: true, iconClass: 'fa-chart-line' }),
  route('/sommaire_presence', 'enfants/sommairePresence', 'Sommaire des prés.', 'enfant', { nav: 4, roles: ['admin'], restrictedTo: 'ECOLE', hideMobile: true, iconClass: 'fa-book' }),
  route('/analyse_presence', 'enfants/analysePresence', 'Analyse des présences', 'enfant', { section: 'Historique', roles: ['admin'], restrictedTo: 'ECOLE', iconClass: 'fa-chart-line' }),
  route('/sommaire_presence', 'enfants/sommairePresence', 'Sommaire des présences', 'enfant', { section: 'Historique', roles: ['admin'], restrictedTo: 'ECOLE', iconClass: 'fa-book' }),
  // In no menu: opened by its address.
  route('/presenceemploye', 'presence/presenceemploye', 'Présences', null),
  route('/place05', 'enfants/place05', 'La Place 0-5', 'enfant', { roles: ['admin'], restrictedTo: 'CPE' }),
  route('/account', 'account/account', 'Mon compte', null, { online: false }),
  route('/composants', 'composants/composants', 'Composants', null, {}),
  route('/events', 'employes/events', 'Événements', 'employe', { nav: 12, roles: ['eventEmploye'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-calendar-times' }),
  route('/childEvents', 'employes/events', 'Événements', 'enfant', { nav: 8, roles: ['eventChild'], restrictedTo: 'CPE', hideMobile: true, iconClass: 'fa-calendar-times' }),
];
