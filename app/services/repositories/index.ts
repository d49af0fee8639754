import { AbstractRepository } from './abstract.ts';
import { AllergieRepository } from './allergie.ts';
import { AllergiePersonneRepository } from './allergie_personne.ts';
import { BanqueRepository } from './banque.ts';
import { BcSwitchRepository } from './bc_switch.ts';
import { BureauCoordRepository } from './bureau_coord.ts';
import { ContratRepository } from './contrat.ts';
import { CsgLogRepository } from './csg_log.ts';
import { DemandeEmployeRepository } from './demande_employe.ts';
import { DispoRepository } from './dispo.ts';
import { DocumentsRepository } from './documents.ts';
import { DomainevaleurRepository } from './domainevaleur.ts';
import { EnfantRepository } from './enfant.ts';
import { FerieRepository } from './ferie.ts';
import { FonctionRepository } from './fonction.ts';
import { GroupeAgeRepository } from './groupe_age.ts';
import { GroupeRemplacementRepository } from './groupe_remplacement.ts';
import { HeureOuvertureRepository } from './heure_ouverture.ts';
import { HoraireRepository } from './horaire.ts';
import { HoraireBaseRepository } from './horaire_base.ts';
import { HoraireBaseEmployeRepository } from './horaire_base_employe.ts';
import { HoraireBaseModeleRepository } from './horaire_base_modele.ts';
import { HoraireBaseTacheRepository } from './horaire_base_tache.ts';
import { HoraireExceptionRepository } from './horaire_exception.ts';
import { HorairePeriodeRepository } from './horaire_periode.ts';
import { HorairecodeRepository } from './horairecode.ts';
import { HorairesRepository } from './horaires.ts';
import { InstallationRepository } from './installation.ts';
import { JiraissueRepository } from './jiraissue.ts';
import { JournalRepository } from './journal.ts';
import { ListeRappelRepository } from './liste_rappel.ts';
import { MedicamentRepository } from './medicament.ts';
import { MessageRepository } from './message.ts';
import { MilieuFamilialRepository } from './milieu_familial.ts';
import { OfflineParamRepository } from './offline_param.ts';
import { PersonneRepository } from './personne.ts';
import { PersonneLienRepository } from './personne_lien.ts';
import { PresenceDebutsRepository } from './presence_debuts.ts';
import { PresenceFinsRepository } from './presence_fins.ts';
import { PresenceFtRepository } from './presence_ft.ts';
import { PresenceHistoRepository } from './presence_histo.ts';
import { PuceRepository } from './puce.ts';
import { RappelRepository } from './rappel.ts';
import { RapportVisiteRepository } from './rapport_visite.ts';
import { ReglementRepository } from './reglement.ts';
import { RoleRepository } from './role.ts';
import { RolePersonneRepository } from './role_personne.ts';
import { ServiceRepository } from './service.ts';
import { SuiviRepository } from './suivi.ts';
import { SuiviDateRepository } from './suivi_date.ts';
import { TableauRepository } from './tableau.ts';
import { UserOptionRepository } from './user_option.ts';
import { VisitemfRepository } from './visitemf.ts';
import { WeatherRepository } from './weather.ts';

/** `datacontext.<name>`, which `fields.ts` spells out */
const registry = {
  allergie: AllergieRepository,
  allergie_personne: AllergiePersonneRepository,
  banque: BanqueRepository,
  bc_switch: BcSwitchRepository,
  bureau_coord: BureauCoordRepository,
  contrat: ContratRepository,
  csg_log: CsgLogRepository,
  demande_employe: DemandeEmployeRepository,
  dispo: DispoRepository,
  documents: DocumentsRepository,
  domainevaleur: DomainevaleurRepository,
  enfant: EnfantRepository,
  ferie: FerieRepository,
  fonction: FonctionRepository,
  groupe_age: GroupeAgeRepository,
  groupe_remplacement: GroupeRemplacementRepository,
  heure_ouverture: HeureOuvertureRepository,
  horaire: HoraireRepository,
  horaire_base: HoraireBaseRepository,
  horaire_base_employe: HoraireBaseEmployeRepository,
  horaire_base_modele: HoraireBaseModeleRepository,
  horaire_base_tache: HoraireBaseTacheRepository,
  horaire_exception: HoraireExceptionRepository,
  horaire_periode: HorairePeriodeRepository,
  horairecode: HorairecodeRepository,
  horaires: HorairesRepository,
  installation: InstallationRepository,
  jiraissue: JiraissueRepository,
  journal: JournalRepository,
  liste_rappel: ListeRappelRepository,
  medicament: MedicamentRepository,
  message: MessageRepository,
  milieu_familial: MilieuFamilialRepository,
  offline_param: OfflineParamRepository,
  personne: PersonneRepository,
  personne_lien: PersonneLienRepository,
  presence_debuts: PresenceDebutsRepository,
  presence_fins: PresenceFinsRepository,
  presence_ft: PresenceFtRepository,
  presence_histo: PresenceHistoRepository,
  puce: PuceRepository,
  rappel: RappelRepository,
  rapport_visite: RapportVisiteRepository,
  reglement: ReglementRepository,
  role: RoleRepository,
  role_personne: RolePersonneRepository,
  service: ServiceRepository,
  suivi: SuiviRepository,
  suivi_date: SuiviDateRepository,
  tableau: TableauRepository,
  user_option: UserOptionRepository,
  visitemf: VisitemfRepository,
  weather: WeatherRepository,
};

type Registry = typeof registry;
type Operation = Exclude<keyof AbstractRepository<'personne'>, 'entityName' | 'manager'>;
/** A repository's own members, and the shared operations that it does not define itself. */
type Complete<R extends { readonly base: object }> = R &
  Pick<R['base'], Exclude<Operation & keyof R['base'], keyof R>>;

export type Repositories = { readonly [Name in keyof Registry]: Complete<InstanceType<Registry[Name]>> };

/** Every repository, each made when it is first read. */
export function openRepositories(inject: <T>(make: () => T) => T): Repositories {
  const repositories = {};
  for (const [name, Repository] of Object.entries(registry)) {
    let made: object | undefined;
    Object.defineProperty(repositories, name, {
      enumerable: true,
      get: () => (made ??= complete(inject(() => new Repository()))),
    });
  }
  return repositories as Repositories;
}

function complete<R extends { readonly base: object }>(repository: R): object {
  for (const name of Object.getOwnPropertyNames(AbstractRepository.prototype)) {
    const operation = (repository.base as Record<string, unknown>)[name];
    if (!(name in repository) && typeof operation === 'function') {
      Object.defineProperty(repository, name, { value: operation.bind(repository.base) });
    }
  }
  return repository;
}
