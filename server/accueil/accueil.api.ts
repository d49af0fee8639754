import { ageEnAnnees } from '#domain/rules/ages';
import { prenomNom } from '#domain/rules/noms';
import { api, day, notFound, sql, droit } from '../api.ts';
import { anniversaires, listesEcheances } from '../communications/rappels.ts';
import type { Db } from '../db.ts';
import { joursFermes } from '../ententes/ententes.ts';
import { html } from '../html.ts';
import { at } from '../time.ts';
import { heure } from '../french.ts';

interface Alerte {
  readonly destinataire: string;
  readonly titre: string;
  readonly echeance: string;
  /** Markup. */
  readonly message: string;
  /** Where somebody can do something about it. */
  readonly lien?: string;
}

/** The home dashboard: what waits for the director, and the pictures of the weather. */
export default api((app) => {
  app.for(droit.administration).get('/api/accueil/alertes', ({ db }) => {
    return [
      { description: 'Remplacements à trouver', detail: openShifts(db) },
      { description: 'Anniversaires de la semaine', detail: birthdays(db) },
      ...listesEcheances(db),
    ].filter(({ detail }) => detail.length);
  });

  /** The figures are computed whenever they are told: there is nothing to prepare. */
  app.for(droit.accueil).get('/api/accueil/refresh', () => true);

  app.open.get('/Images/Weather/:icon.png', ({ params, reply }) => {
    const shapes =
      Object.entries(icons).find(([name]) => name === params['icon'])?.[1] ?? notFound('Aucune image.');
    reply.type('image/svg+xml').header('cache-control', 'public, max-age=86400');
    return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">${shapes}</svg>`;
  });
});

/** Shifts of absent employees that nobody has taken yet. On a holiday nobody has to. */
const openShifts = (db: Db): Alerte[] => {
  const closed = joursFermes(db);
  return db
    .all(
      'horaire',
      sql`horaire_id IS NOT NULL AND personne_id IS NULL AND start_time BETWEEN ${day()} AND ${day(14)}`,
    )
    .filter(({ start_time }) => !closed.has(day(0, start_time!)))
    .map(({ horaire_id, start_time, debut, fin }) => {
      const absent = prenomNom(
        db.one('personne', { id: db.one('horaire', { id: horaire_id })?.personne_id }),
      );
      const hours = [debut, fin].map((time) => time && heure(time)).join(' à ');
      return {
        destinataire: absent,
        titre: 'Quart sans remplaçante',
        // Only the times of `debut` and `fin` count, whatever day they stand on.
        echeance: at(start_time!, debut ?? start_time!),
        message: html`<p>Personne ne remplace encore <b>${absent}</b>, de ${hours}.</p>`.text,
        lien: `/liste_rappel/${horaire_id}`,
      };
    })
    .sort((a, b) => (a.echeance < b.echeance ? -1 : 1));
};

const birthdays = (db: Db): Alerte[] =>
  anniversaires(db)
    .filter(({ date }) => date < day(7))
    .sort((a, b) => a.date.localeCompare(b.date))
    .map(({ personne, date }) => {
      const child = prenomNom(personne);
      const age = ageEnAnnees(personne.date_naissance!, date);
      return {
        destinataire: child,
        titre: age,
        echeance: date,
        message: html`<p><b>${child}</b> aura ${age}.</p>`.text,
      };
    });

const cloud = (fill: string) =>
  `<path fill="${fill}" d="M18 50a12 12 0 0 1-1-24 15 15 0 0 1 29-3 13.5 13.5 0 0 1 1 27z"/>`;
const sun = (x: number, y: number, r: number) =>
  `<g transform="translate(${x} ${y})" fill="#f5b400" stroke="#f5b400" stroke-width="3.5" stroke-linecap="round"><circle r="${r}"/>` +
  [0, 45, 90, 135, 180, 225, 270, 315]
    .map((angle) => `<path d="M0 ${r + 5}v5" transform="rotate(${angle})"/>`)
    .join('') +
  '</g>';
const drops = (fill: string, shape: string) =>
  [20, 32, 44]
    .map((x, i) => `<g fill="${fill}" transform="translate(${x} ${54 + (i % 2) * 3})">${shape}</g>`)
    .join('');

const icons = {
  sun: sun(32, 32, 13),
  cloud: sun(42, 20, 9) + cloud('#b8c4cf'),
  clouds: cloud('#8d9aa6'),
  rain: `<g transform="translate(0 -8)">${cloud('#8d9aa6')}</g>${drops('#2f7db8', '<path d="M0-7c3 4 4 6 4 8a4 4 0 0 1-8 0c0-2 1-4 4-8z"/>')}`,
  snow: `<g transform="translate(0 -8)">${cloud('#b8c4cf')}</g>${drops('#6aaee0', '<circle r="3"/>')}`,
};
