import './timezone.ts';
import { createBackend } from './backend.ts';
import { settingsFrom } from './settings.ts';

const backend = await createBackend(settingsFrom(process.env));
try {
  console.log(`Tolvanex : ${await backend.listen()}`);
} catch (error) {
  const { code, port } = error as { code?: string; port?: number };
  if (code !== 'EADDRINUSE') throw error;
  console.error(`Port ${port} is taken by another program. Choose another one with PORT=…`);
  process.exit(1);
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void backend.close().then(() => process.exit()));
}
