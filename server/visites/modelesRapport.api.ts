import { droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { api, check, notFound, refuse } from '../api.ts';
import type { Db } from '../db.ts';
import { keepWords } from '../entity-service/former.ts';

const question = {
  id: 'integer',
  ordre: 'integer',
  code: 'text?',
  description: 'text',
  type: 'integer',
  rapportVisiteChoixId: 'integer?',
  includeNote: 'integer',
  isDeleted: 'boolean?',
} as const;

/** The answer type that offers a list of the client's own. */
const choixDeReponses = 8;

/** Templates of visit and inspection reports. What was filled in already keeps its own copies of the questions. */
export default api((app) => {
  const administration = app.for(droit.administration);

  administration.get('/api/inspection/getReports', ({ db }) => {
    return db.all('rapport_visite').map((modele) => templateOf(db, modele));
  });

  administration.post('/api/inspection/saveReport', ({ db, body }) => {
    const { id, description } = check(body, { id: 'integer', description: 'text' });
    if (!description.trim()) return refuse('Le rapport doit avoir un nom.');
    if (id) keepWords(body, templateOf(db, existing(db, id)));
    return templateOf(db, db.save('rapport_visite', { ...(id && { id }), description }));
  });

  administration.post('/api/inspection/saveCategories', ({ db, body }) => {
    const { id, categories } = check(body, {
      id: 'integer',
      categories: [{ id: 'integer', ordre: 'integer', description: 'text', isDeleted: 'boolean?' }],
    });
    const modele = existing(db, id);
    keepWords(body, templateOf(db, modele));
    for (const { id: categorie, isDeleted, ordre, description } of categories) {
      if (categorie) categoryOf(db, id, categorie);
      if (!isDeleted) {
        db.save('rapport_visite_categorie', {
          ...(categorie && { id: categorie }),
          rapport_visite_id: id,
          ordre,
          description,
        });
      } else if (categorie) removeCategory(db, categorie);
    }
    return templateOf(db, modele);
  });

  administration.post('/api/inspection/saveDetail', ({ db, body }) => {
    const { rapport_visite_id, rapport_visite_categorie_id, details } = categoryIn(db, body);
    const [detail] = details;
    if (!detail) return refuse('La question manque.');
    const { id, isDeleted, includeNote, rapportVisiteChoixId, ...values } = detail;
    const stored = id ? db.one('rapport_visite_detail', { id, rapport_visite_id }) : undefined;
    if (id && !stored) {
      return isDeleted ? null : notFound("Cette question n'existe plus.");
    }
    if (isDeleted) {
      if (id) db.remove('rapport_visite_detail', { id });
      renumber(db, rapport_visite_categorie_id);
      return null;
    }
    if (!values.description || values.description.length > 250) {
      return refuse('La question doit avoir de 1 à 250 caractères.');
    }
    const isOwn = values.type === choixDeReponses;
    if (isOwn && !db.one('rapport_visite_choix', { id: rapportVisiteChoixId })) {
      return refuse("Ce type de choix de réponses n'existe plus.");
    }
    if (id) keepWords(body, templateOf(db, existing(db, rapport_visite_id)));
    const saved = db.save('rapport_visite_detail', {
      ...values,
      // A move that waits to be saved comes with it: half of one would give two questions the same place.
      ...(stored && { id, ordre: stored.ordre }),
      rapport_visite_id,
      rapport_visite_categorie_id,
      rapport_visite_choix_id: isOwn ? rapportVisiteChoixId : null,
      include_note: includeNote,
    });
    return questionOf(saved);
  });

  administration.post('/api/inspection/saveDetailOrders', ({ db, body }) => {
    const { rapport_visite_categorie_id, details } = categoryIn(db, body);
    for (const { id, ordre } of details) {
      if (db.one('rapport_visite_detail', { id, rapport_visite_categorie_id })) {
        db.save('rapport_visite_detail', { id, ordre });
      }
    }
    return true;
  });

  administration.get('/api/inspection/duplicateReport', ({ db, query }) => {
    const source = existing(db, check(query, { reportId: 'integer' }).reportId);
    const { id: rapport_visite_id } = db.save('rapport_visite', {
      description: `${source.description} - copie`,
    });
    for (const { id, ...categorie } of db.all('rapport_visite_categorie', { rapport_visite_id: source.id })) {
      const copy = db.save('rapport_visite_categorie', { ...categorie, rapport_visite_id });
      for (const { id: _, ...detail } of db.all('rapport_visite_detail', {
        rapport_visite_categorie_id: id,
      })) {
        db.save('rapport_visite_detail', {
          ...detail,
          rapport_visite_id,
          rapport_visite_categorie_id: copy.id,
        });
      }
    }
    return true;
  });

  administration.get('/api/inspection/deleteReport', ({ db, query }) => {
    const { id } = check(query, { id: 'integer' });
    db.remove('rapport_visite_detail', { rapport_visite_id: id });
    db.remove('rapport_visite_categorie', { rapport_visite_id: id });
    return db.remove('rapport_visite', { id }) > 0 || notFound("Ce rapport n'existe plus.");
  });

  administration.get('/api/inspection/getPersonnalizedAnswers', ({ db }) => {
    return db.all('rapport_visite_choix').map((choix) => choicesOf(db, choix));
  });

  administration.post('/api/inspection/savePersonnalizedQuestion', ({ db, body }) => {
    const { id, name, answers } = check(body, {
      id: 'integer',
      name: 'text',
      answers: [{ id: 'integer', name: 'text', isDeleted: 'boolean?' }],
    });
    const before = id ? db.one('rapport_visite_choix', { id }) : undefined;
    if (id && !before) return notFound("Ce type de choix n'existe plus.");
    if (before) keepWords(body, choicesOf(db, before));
    const choix = db.save('rapport_visite_choix', { ...(id && { id }), description: name });
    for (const answer of answers) {
      if (!answer.isDeleted) {
        db.save('rapport_visite_reponse', {
          ...(answer.id && { id: answer.id }),
          rapport_visite_choix_id: choix.id,
          reponse: answer.name,
        });
      } else if (answer.id) {
        db.remove('rapport_visite_reponse', { id: answer.id, rapport_visite_choix_id: choix.id });
      }
    }
    return choicesOf(db, choix);
  });

  administration.get('/api/inspection/deletePersonnalizedQuestion', ({ db, query }) => {
    const { id } = check(query, { id: 'integer' });
    const [used] = db.all('rapport_visite_detail', { rapport_visite_choix_id: id });
    if (used) return refuse(`La question « ${used.description} » utilise encore ce type de choix.`);
    db.remove('rapport_visite_reponse', { rapport_visite_choix_id: id });
    return db.remove('rapport_visite_choix', { id }) > 0;
  });
});

const byOrder = (a: { ordre: number | null }, b: { ordre: number | null }) => (a.ordre ?? 0) - (b.ordre ?? 0);

const existing = (db: Db, id: number): Row<'rapport_visite'> =>
  db.one('rapport_visite', { id }) ?? notFound("Ce rapport n'existe plus.");

const categoryOf = (db: Db, rapport_visite_id: number, id: number): Row<'rapport_visite_categorie'> =>
  db.one('rapport_visite_categorie', { id, rapport_visite_id }) ??
  notFound("Cette catégorie n'existe plus. Rouvrez le rapport.");

/** The one category, with its questions, that requests about questions hold. */
function categoryIn(db: Db, body: unknown) {
  const { id, categories } = check(body, {
    id: 'integer',
    categories: [{ id: 'integer', details: [question] }],
  });
  const [category] = categories;
  if (!category) return refuse('La catégorie manque.');
  categoryOf(db, id, category.id);
  return { rapport_visite_id: id, rapport_visite_categorie_id: category.id, details: category.details };
}

function removeCategory(db: Db, id: number): void {
  db.remove('rapport_visite_detail', { rapport_visite_categorie_id: id });
  db.remove('rapport_visite_categorie', { id });
}

/** Questions count from 1, without gaps. */
function renumber(db: Db, rapport_visite_categorie_id: number): void {
  const details = db.all('rapport_visite_detail', { rapport_visite_categorie_id }).sort(byOrder);
  for (const [i, { id, ordre }] of details.entries()) {
    if (ordre !== i + 1) db.save('rapport_visite_detail', { id, ordre: i + 1 });
  }
}

const questionOf = (row: Row<'rapport_visite_detail'>) => ({
  id: row.id,
  ordre: row.ordre,
  code: row.code ?? '',
  description: row.description,
  type: row.type,
  rapportVisiteChoixId: row.rapport_visite_choix_id,
  includeNote: row.include_note ?? 0,
});

const templateOf = (db: Db, { id, description }: Row<'rapport_visite'>) => ({
  id,
  description,
  categories: db
    .all('rapport_visite_categorie', { rapport_visite_id: id })
    .sort(byOrder)
    .map((categorie) => ({
      id: categorie.id,
      ordre: categorie.ordre,
      description: categorie.description,
      details: db
        .all('rapport_visite_detail', { rapport_visite_categorie_id: categorie.id })
        .sort(byOrder)
        .map(questionOf),
    })),
});

const choicesOf = (db: Db, { id, description }: Row<'rapport_visite_choix'>) => ({
  id,
  name: description ?? '',
  answers: db
    .all('rapport_visite_reponse', { rapport_visite_choix_id: id })
    .map((reponse) => ({ id: reponse.id, name: reponse.reponse })),
});
