import { check, rules, sql } from '../rules.ts';
import { join } from '../sql.ts';

/** The support staff's base; the number 0 stands for all. */
export default rules((on) => {
  on.asked('jiraissue', ({ parameters }) => {
    const { type, id } = check(parameters, { type: 'text?', id: 'integer?' });
    return join([type ? sql`type = ${type}` : sql`TRUE`, id ? sql`ID = ${id}` : sql`TRUE`], ' AND ');
  });
  on.asked('jiraaction', ({ parameters }) => {
    const { id } = check(parameters, { id: 'integer?' });
    return id ? sql`issueid = ${id}` : undefined;
  });
  on.asked('issuelink', ({ parameters }) => {
    const { id } = check(parameters, { id: 'integer?' });
    return id ? sql`${id} IN (source, destination)` : undefined;
  });
});
