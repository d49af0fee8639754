import { api, check, droit, notFound, refuse, type Call } from './api.ts';
import { publish, published, type Rapport } from './rapports.ts';
import { rapportsEmployes } from './feuillesTemps/employes.report.ts';
import { rapportsEnfants } from './dossiers/enfants.report.ts';
import { rapportsHoraires } from './ententes/horairesEnfants.report.ts';

const rapports: Readonly<Record<string, Rapport>> = {
  ...rapportsEnfants,
  ...rapportsEmployes,
  ...rapportsHoraires,
};

function drawn(name: string, { db, user }: Call, body: unknown): Buffer {
  const rapport = Object.hasOwn(rapports, name) ? rapports[name]! : notFound(`Rapport inconnu : ${name}`);
  if (!rapport.roles.some((role) => user.roles.has(role))) refuse("Vous n'avez pas accès à ce rapport.");
  return rapport.draw({ db, user, body });
}

/** Printed reports: drawn on request, then read in a frame at an address of their own. */
export default api((all) => {
  const app = all.for(droit.administration, ...Object.values(rapports).flatMap(({ roles }) => roles));

  app.post('/api/print/:report', (call) =>
    publish(call, drawn(call.params['report']!, call, call.body ?? {})),
  );

  all.open.get('/api/rapports/:id', ({ params, reply }) => {
    reply.type('application/pdf').header('cache-control', 'private, no-store');
    return published(params['id']!) ?? notFound("Ce rapport n'est plus disponible. Ouvrez-le de nouveau.");
  });

  app.post('/api/Reports/', (call) => {
    const { report } = check(call.body, { report: 'text' });
    const { parameters } = call.body as { parameters?: unknown };
    const content = drawn(report, call, parameters ?? {});
    call.reply.type('application/pdf');
    return content;
  });
});
