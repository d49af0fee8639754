/*
 * Serves a page with one button that switches the `comptable` link on or off. Both routes end in
 * `stage`, which reads the link from the database again, so the answer to a post already shows the
 * new state.
 */
import { api, check } from '../api.ts';
import type { Db } from '../db.ts';
import { html, page, type Html } from '../html.ts';
import { delier, lienAvec, lier } from './liens.ts';

/** `/demo/comptable`: has people's files come from the accounting software, or be kept here. For development only. */
export default api((app) => {
  app.open.get('/demo/comptable', ({ databases }) => stage(databases.cpe));

  app.open.post('/demo/comptable', ({ databases: { cpe }, body }) => {
    if (check(body, { relie: 'text' }).relie === '1') lier(cpe, 'comptable', {});
    else delier(cpe, 'comptable');
    return stage(cpe);
  });
});

function stage(db: Db): Html {
  const isLinked = !!lienAvec(db, 'comptable');
  // The button carries the state to go to: a linked database gets '0', which the post takes to
  // `delier`, and an unlinked one gets '1'.
  const [etat, relie, action] = isLinked
    ? [
        "Les dossiers viennent du logiciel comptable. Les listes des enfants et des employés offrent « Importation »; l'identité s'y lit sans se modifier.",
        '0',
        'Tenir les dossiers dans Tolvanex',
      ]
    : ['Les dossiers se tiennent dans Tolvanex.', '1', 'Relier le logiciel comptable'];
  return page(
    'Logiciel comptable',
    html`<p role="status">${etat}</p>
      <form method="post"><button name="relie" value="${relie}">${action}</button></form>`,
  );
}
