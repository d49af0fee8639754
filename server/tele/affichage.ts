import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { estAVenir, estFini } from '#domain/rules/arriveeDepart';
import type { Db } from '../db.ts';
import { prochaineFete } from '../personnes/anniversaires.ts';
import { weatherOf } from '../accueil/weather.ts';
import { type Sql, sql } from '../sql.ts';
import { day } from '../time.ts';

const hour = 60 * 60 * 1000;
const week = 7 * 24 * hour;
/** Of the announcements of parents: at the door, expected by the educator, and the steps of the pick-up app. */
const arriving = [3, 4, 6, 7, 100, 101, 102];

/** What a wall screen shows today. */
export function affichageOf(db: Db, screen: Row<'screen'>) {
  const shown = new Set(
    db.all('source_detail_screen', { screen_id: screen.id }).map((link) => link.source_detail_id),
  );
  const today = day();
  const details = db
    .all('source_detail', sql`ifnull(date_debut, '') <= ${today} AND ifnull(date_fin, '9') >= ${today}`)
    .filter(({ id }) => shown.has(id));
  const sources = new Map(db.all('source').map(({ id, description }) => [id, description]));
  const of = (source: string) => details.filter(({ source_id }) => sources.get(source_id) === source);
  const images = db.all('source_detail_image', { source_detail_id: of('Photos').map(({ id }) => id) });

  return {
    nom: screen.description,
    jour: today.slice(0, 10),
    fuseau: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    meteo: weatherIn(db, screen),
    modele: db.one('template', { id: screen.template_id })?.title ?? null,
    couleurs: {
      meteo: look(screen.meteo_text_color, screen.meteo_background_color, screen.meteo_opacity),
      message: look(screen.message_text_color, screen.message_background_color, screen.message_opacity),
      alerte: look(screen.alerte_text_color, screen.alerte_background_color, screen.alerte_opacity),
      menu: look(screen.menu_text_color, screen.menu_background_color, screen.menu_opacity),
    },
    messages: textsOf(of('Information')),
    alertes: textsOf(of('Alerte')),
    // Without a connection the wall takes them down by itself.
    derniersJours: Object.fromEntries(
      details.flatMap(({ message, date_fin }) =>
        message && date_fin ? [[message, date_fin.slice(0, 10)]] : [],
      ),
    ),
    menus: of('Menu').flatMap((detail) => menuOf(db, detail)),
    photos: images.sort((a, b) => (a.order ?? 0) - (b.order ?? 0)).map(({ id }) => id),
    anniversaires: birthdays(db, screen),
    arrivees: screen.arrivee ? arrivals(db, screen) : [],
  };
}

function weatherIn(db: Db, { emplacement_meteo }: Row<'screen'>) {
  const ville = emplacement_meteo && db.one('weather_mm_current', { id: emplacement_meteo })?.nameFr;
  if (!ville) return null;
  const { degree, forecast } = weatherOf(ville);
  return { ville, degres: degree, ciel: forecast };
}

/** A message that somebody is still about to write is empty. */
const textsOf = (details: readonly Row<'source_detail'>[]) =>
  details.flatMap(({ message }) => (message?.trim() ? [message] : []));

const look = (texte: string | null, fond: string | null, opacite: number | null) => ({
  texte: texte ?? '#FFF',
  fond: fond ?? '#000',
  opacite: (opacite ?? 100) / 100,
});

/** The weeks of a menu follow one another, and begin anew after the last. */
function menuOf(db: Db, { id, date_debut, display_type }: Row<'source_detail'>) {
  const weeks = db
    .all('source_detail_calendrier', { source_detail_id: id })
    .sort((a, b) => (a.semaine ?? 0) - (b.semaine ?? 0));
  const passed = Math.round((sunday(day()) - sunday(date_debut ?? day())) / week);
  const current = weeks[passed % weeks.length];
  if (!current) return [];
  const today = weekdays[new Date().getDay()];
  return weekdays
    .filter((jour) => current[jour]?.trim() && (display_type !== 0 || jour === today))
    .map((jour) => ({ jour, texte: current[jour], aujourdhui: jour === today }));
}

function sunday(date: string): number {
  const first = new Date(date);
  return new Date(first.getFullYear(), first.getMonth(), first.getDate() - first.getDay()).getTime();
}

function birthdays(db: Db, screen: Row<'screen'>): string[] {
  const types = [
    ...(screen.anniversaire ? [typePersonne.enfant] : []),
    ...(screen.birthday_employe ? [typePersonne.employe] : []),
  ];
  const fetes = db
    .all('personne', sql`personne_type_id IN ${types} AND date_naissance IS NOT NULL`)
    .filter((personne) => prochaineFete(personne.date_naissance!) === day() && !estAVenir(personne, day()));
  return namesOf(db, screen, sql`id IN ${fetes.map(({ id }) => id)}`);
}

/** Children whose parent is on the way or at the door, until an educator has answered, and no longer than an hour. */
function arrivals(db: Db, screen: Row<'screen'>): string[] {
  const anHourAgo = new Date(Date.now() - hour);
  const announced = sql`SELECT personne_id FROM presence_arrivee_depart WHERE date >= ${anHourAgo}
    AND presence_arrivee_depart_status_id = 1 AND presence_arrivee_depart_action_id IN ${arriving}`;
  return namesOf(db, screen, sql`id IN (${announced})`);
}

/** Of the installations that the screen shows; of all while none is chosen. */
function namesOf(db: Db, { id }: Row<'screen'>, who: Sql): string[] {
  const installations = db.all('screen_installation', { screen_id: id }).map((link) => link.installation_id);
  return db
    .all('personne', sql`statut IS NOT ${etat.nouveau} AND ${who}`)
    .filter(
      (personne) => !installations.length || placesOf(db, personne).some((id) => installations.includes(id)),
    )
    .filter((personne) => !estFini(personne, day()))
    .map(({ prenom }) => prenom ?? '');
}

/** Educators may work in several installations. */
const placesOf = (db: Db, { id, installation_id, personne_type_id }: Row<'personne'>): (number | null)[] =>
  personne_type_id === typePersonne.employe
    ? db.all('educatrice_installation', { personne_id: id }).map((place) => place.installation_id)
    : [installation_id];

/** How a template parts the screen: the share of its width that photos have. */
const photoShare: Readonly<Record<string, number>> = { Complet: 2 / 3, Photos: 1, Menu: 1 / 3 };

/** A small drawing of a template. */
export function previewOf(title: string): string {
  const middle = 4 + 184 * (photoShare[title] ?? 1);
  const box = (fill: string, x: number, y: number, width: number, height: number) =>
    `<rect x="${x}" y="${y}" width="${Math.max(width, 0)}" height="${height}" rx="3" fill="${fill}"/>`;
  return [
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 192 108"><rect width="192" height="108" rx="6" fill="#12302f"/>',
    box('#ffc04d', 4, 4, middle - 4, 70),
    box('#7db4d8', middle + 4, 4, 184 - middle, 70),
    box('#3aa5a0', 4, 78, 184, 14),
    box('#56605f', 4, 96, 184, 8),
    '</svg>',
  ].join('');
}
