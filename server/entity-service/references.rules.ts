import { rules } from '../rules.ts';
import { goneAt, named, remember, type Values } from './gone.ts';
import { twinsOf } from './meanwhile.ts';
import { types } from './model.ts';

/** What holds for rows of every type, whoever writes them: none names what is gone, and there is one where one can be. */
export default rules((on) => {
  const targets = new Set([...types.values()].flatMap(named).map(({ to }) => to));
  for (const type of types.values()) {
    const name = type.name as 'personne';
    if (targets.has(type)) {
      on.saved(name, ({ db, state, row }) => {
        if (state === 'Deleted') remember(db, type, row as Values);
      });
    }
    const relations = named(type);
    if (!relations.length && !type.unique.length) continue;
    on.saved(name, ({ db, user, refuse, state, row, old }) => {
      if (!user || state === 'Deleted') return;
      const isNew = (field: string) => (row as Values)[field] !== (old as Values | null)?.[field];
      for (const relation of relations.filter(({ from }) => isNew(from))) {
        const gone = goneAt(db, relation, row as Values);
        if (gone) refuse(gone, relation.from as 'id');
      }
      if (type.unique.some(isNew) && twinsOf(db, type, row as never).length)
        refuse("C'est déjà inscrit. Actualisez la page pour le voir.", type.unique.at(-1) as 'id');
    });
  }
});
