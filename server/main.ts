import './timezone.ts';
import { createBackend } from './backend.ts';
import { storageFault } from './errors.ts';
import { settingsFrom } from './settings.ts';

const settings = settingsFrom(process.env);
/** For whoever starts the program: what to mend, in place of a trace through its code. */
function giveUp(message: string): never {
  console.error(`Tolvanex ne peut pas démarrer : ${message}`);
  process.exit(1);
}

const backend = await createBackend(settings).catch((error: Error) => {
  const fault = storageFault(error);
  if (!fault) throw error;
  return giveUp(`${fault}.\nLes données : ${settings.data} (DATA=…)`);
});
try {
  console.log(`Tolvanex : ${await backend.listen()}`);
} catch (error) {
  const { code, port } = error as { code?: string; port?: number };
  if (code !== 'EADDRINUSE') throw error;
  giveUp(`un autre programme occupe le port ${port}. Choisissez-en un autre avec PORT=…`);
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void backend.close().then(() => process.exit()));
}
