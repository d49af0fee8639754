import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Row } from '#domain/entities/index';
import { signIn } from '../testing.ts';

const direction = await signIn('direction');

test('the support base gives one kind, and one article when it is named', async () => {
  const get = (query: string) => direction.get<Row<'jiraissue'>[]>(`/breeze/BreezeJira/jiraissue?${query}`);
  const articles = await get('type=KB&id=0');
  assert.ok(articles.length > 1 && articles.every(({ type }) => type === 'KB'));
  assert.deepEqual(
    (await get(`type=KB&id=${articles[1]!.ID}`)).map(({ ID }) => ID),
    [articles[1]!.ID],
  );
});
