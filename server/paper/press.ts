import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';

interface Order {
  readonly module: string;
  readonly name: string;
  readonly given: unknown;
}

/**
 * Draws in a thread of its own: hundreds of signatures take seconds, in which nobody else would get an answer. `draw` is
 * what `module` exports under this name; it gets a copy of `given`, and no database.
 */
export function printed<Given>(
  module: string,
  draw: (given: Given) => Buffer,
  given: Given,
): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const order: Order = { module, name: draw.name, given };
    const worker = new Worker(new URL(import.meta.url), { workerData: order });
    worker.once('message', (pdf: Uint8Array) => resolve(Buffer.from(pdf)));
    worker.once('error', reject);
    worker.once('exit', () => reject(new Error('The paper was not drawn.')));
  });
}

async function work({ module, name, given }: Order): Promise<void> {
  const { [name]: draw } = (await import(module)) as Record<string, (given: unknown) => Buffer>;
  parentPort!.postMessage(draw!(given));
}

// Not awaited here: the module imports this one.
if (!isMainThread) void work(workerData as Order);
