import type { Repositories } from './index.ts';

/** `datacontext.<name>`: the repositories, which load after the first screen. */
export abstract class RepositoryFields {
  protected abstract readonly repositories: Repositories;

  get allergie() {
    return this.repositories.allergie;
  }
  get allergie_personne() {
    return this.repositories.allergie_personne;
  }
  get banque() {
    return this.repositories.banque;
  }
  get bc_switch() {
    return this.repositories.bc_switch;
  }
  get bureau_coord() {
    return this.repositories.bureau_coord;
  }
  get contrat() {
    return this.repositories.contrat;
  }
  get csg_log() {
    return this.repositories.csg_log;
  }
  get demande_employe() {
    return this.repositories.demande_employe;
  }
  get dispo() {
    return this.repositories.dispo;
  }
  get documents() {
    return this.repositories.documents;
  }
  get domainevaleur() {
    return this.repositories.domainevaleur;
  }
  get enfant() {
    return this.repositories.enfant;
  }
  get ferie() {
    return this.repositories.ferie;
  }
  get fonction() {
    return this.repositories.fonction;
  }
  get groupe_age() {
    return this.repositories.groupe_age;
  }
  get groupe_remplacement() {
    return this.repositories.groupe_remplacement;
  }
  get heure_ouverture() {
    return this.repositories.heure_ouverture;
  }
  get horaire() {
    return this.repositories.horaire;
  }
  get horaire_base() {
    return this.repositories.horaire_base;
  }
  get horaire_base_employe() {
    return this.repositories.horaire_base_employe;
  }
  get horaire_base_modele() {
    return this.repositories.horaire_base_modele;
  }
  get horaire_base_tache() {
    return this.repositories.horaire_base_tache;
  }
  get horaire_exception() {
    return this.repositories.horaire_exception;
  }
  get horaire_periode() {
    return this.repositories.horaire_periode;
  }
  get horairecode() {
    return this.repositories.horairecode;
  }
  get horaires() {
    return this.repositories.horaires;
  }
  get installation() {
    return this.repositories.installation;
  }
  get jiraissue() {
    return this.repositories.jiraissue;
  }
  get journal() {
    return this.repositories.journal;
  }
  get liste_rappel() {
    return this.repositories.liste_rappel;
  }
  get medicament() {
    return this.repositories.medicament;
  }
  get message() {
    return this.repositories.message;
  }
  get milieu_familial() {
    return this.repositories.milieu_familial;
  }
  get offline_param() {
    return this.repositories.offline_param;
  }
  get personne() {
    return this.repositories.personne;
  }
  get personne_lien() {
    return this.repositories.personne_lien;
  }
  get presence_debuts() {
    return this.repositories.presence_debuts;
  }
  get presence_fins() {
    return this.repositories.presence_fins;
  }
  get presence_ft() {
    return this.repositories.presence_ft;
  }
  get presence_histo() {
    return this.repositories.presence_histo;
  }
  get puce() {
    return this.repositories.puce;
  }
  get rappel() {
    return this.repositories.rappel;
  }
  get rapport_visite() {
    return this.repositories.rapport_visite;
  }
  get reglement() {
    return this.repositories.reglement;
  }
  get role() {
    return this.repositories.role;
  }
  get role_personne() {
    return this.repositories.role_personne;
  }
  get service() {
    return this.repositories.service;
  }
  get suivi() {
    return this.repositories.suivi;
  }
  get suivi_date() {
    return this.repositories.suivi_date;
  }
  get tableau() {
    return this.repositories.tableau;
  }
  get user_option() {
    return this.repositories.user_option;
  }
  get visitemf() {
    return this.repositories.visitemf;
  }
  get weather() {
    return this.repositories.weather;
  }
}
