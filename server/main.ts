import './timezone.ts';
import { createBackend } from './backend.ts';
import { settingsFrom } from './settings.ts';

const backend = await createBackend(settingsFrom(process.env));
console.log(`Tolvanex : ${await backend.listen()}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void backend.close().then(() => process.exit()));
}
