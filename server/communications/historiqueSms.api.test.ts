import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

test('the SMS of a period are counted with their answers, for the staff alone', async () => {
  const { cpe } = backend.databases;
  const send = (date_sent: string, answer: string | null = null) =>
    cpe.save('message_destinataire', { date_sent, answer, to: '5145550100', body_final: 'Absent?' });
  send('2020-02-29T23:59:59');
  send('2020-03-01T00:00:00', 'Oui');
  send('2020-03-31T23:59:59');
  send('2020-04-01T00:00:00');
  // Both ends as a browser in Québec sends them.
  const path = '/api/messages/messages?dateDebut=2020-03-01T05:00:00.000Z&dateFin=2020-04-01T03:59:59.999Z';
  const { messages, ...counts } = await (await signIn('direction')).get<{ messages: object[] }>(path);
  assert.deepEqual(counts, { total: 3, totalSortant: 2, totalReponse: 1 });
  assert.equal(messages.length, 2);
  await assert.rejects((await signIn('parent')).get(path), { status: 400 });
});
