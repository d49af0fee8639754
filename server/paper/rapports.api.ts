import { api, check, droit, notFound, refuse, type Call } from '../api.ts';
import { sendFile } from '../files/sendFile.ts';
import { publish, published, type Rapport } from './rapports.ts';
import { rapportsEmployes } from '../feuillesTemps/employes.report.ts';
import { rapportsEnfants } from '../dossiers/enfants.report.ts';
import { rapportsHoraires } from '../ententes/horairesEnfants.report.ts';

const rapports: Readonly<Record<string, Rapport>> = {
  ...rapportsEnfants,
  ...rapportsEmployes,
  ...rapportsHoraires,
};

const named = (name: string): Rapport =>
  Object.hasOwn(rapports, name) ? rapports[name]! : notFound(`Rapport inconnu : ${name}`);

async function drawn(rapport: Rapport, { db, user }: Call, body: unknown): Promise<Buffer> {
  if (!rapport.roles.some((role) => user.roles.has(role)))
    refuse("Vous n'avez pas accès à ce rapport. La direction peut vous le donner.");
  return rapport.write({ db, user, body }).printed();
}

/** Printed reports: drawn on request, then read in a frame at an address of their own. */
export default api((all) => {
  const app = all.for(droit.administration, ...Object.values(rapports).flatMap(({ roles }) => roles));

  app.post('/api/print/:report', async (call) => {
    const rapport = named(call.params['report']!);
    return publish(call, rapport.name, await drawn(rapport, call, call.body ?? {}));
  });

  all.open.get('/api/rapports/:id', ({ params, reply }) => {
    reply.header('cache-control', 'private, no-store');
    const { name, content } =
      published(params['id']!) ?? notFound("Ce rapport n'est plus disponible. Ouvrez-le de nouveau.");
    return sendFile(reply, name, 'pdf', content);
  });

  app.post('/api/Reports/', async (call) => {
    const { report } = check(call.body, { report: 'text' });
    const { parameters } = call.body as { parameters?: unknown };
    const content = await drawn(named(report), call, parameters ?? {});
    call.reply.type('application/pdf');
    return content;
  });
});
