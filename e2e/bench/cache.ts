import { EntityQuery } from 'breeze-client';
import { newEntityManager, newMetadataStore, setUpEntityClient } from '#kit/entities/client';
import { follow, live } from '#kit/entities/live';
import { createBackend } from '../../server/backend.ts';
import { day } from '../../server/time.ts';
import { signIn } from '../../server/visitor.ts';
import { median, type Measured } from '../measure.ts';

/** The entity cache of the applications, from answers that are there already. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const direction = await signIn(backend, 'direction');
  const answers = new Map<string, string>();
  const load = async (url: string) => {
    if (!answers.has(url)) answers.set(url, JSON.stringify(await direction.get(url)));
    return { status: 200, headers: new Headers(), data: JSON.parse(answers.get(url)!) as unknown };
  };
  setUpEntityClient(({ url, params }) => {
    const query = new URLSearchParams(params as Record<string, string>);
    return load(`${url}${url.includes('?') ? '&' : '?'}${query}`);
  });

  const store = newMetadataStore();
  const query = EntityQuery.from('presence_histo')
    .withParameters({ start: day(-1100), end: day() })
    .take(10_000);
  const fill = async () => {
    const manager = newEntityManager('/breeze/Breeze', store);
    await manager.executeQuery(query);
    return manager;
  };
  const manager = await fill();
  measured('10,000 entities into the cache', await median(5, fill), 'ms', 500);
  measured('the same again, merged', await median(5, () => manager.executeQuery(query)), 'ms', 500);

  const rows = manager.getEntities('presence_histo') as unknown as { statut: number }[];
  const present = live(() => {
    follow('presence_histo');
    return manager.executeQueryLocally(EntityQuery.from('presence_histo').where('statut', '==', 0)).length;
  });
  const change = async () => {
    rows[0]!.statut = rows[0]!.statut ? 0 : 2;
    present();
  };
  measured('a change, with a list over 10,000 entities beside it', await median(15, change), 'ms', 16);
  await backend.close();
}
