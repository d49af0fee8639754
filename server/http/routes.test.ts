import assert from 'node:assert/strict';
import { test } from 'node:test';
import { tellNotices } from './routes.ts';

test('after a week without a connection hundreds of notices still fit into the answer', () => {
  const notices = new Set(Array.from({ length: 400 }, (_, i) => `Élodie Bélanger-Côté, ${i}, départ à 16 h`));
  notices.add("Zoé est aussi inscrite à un autre endroit. Vérifiez où est l'enfant.");
  let told = '';
  tellNotices({ notices }, { header: (_: string, text: string) => (told = text) } as never);
  assert.ok(told.length < 4000);
  assert.match(decodeURIComponent(told), /^Zoé [^]*\nÉlodie[^]*\n\(et 376 de plus\)$/);
});
