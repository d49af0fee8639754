import { once } from 'node:events';
import { isMainThread, parentPort, Worker } from 'node:worker_threads';

interface Order {
  readonly module: string;
  readonly name: string;
  readonly given: unknown;
}

/** A thread that has drawn and waits for the next paper: to begin a new one, with its font, takes longer than a short paper. */
let resting: Worker | undefined;

/**
 * Draws in another thread: hundreds of signatures take seconds, in which nobody else would get an answer. `draw` is what
 * `module` exports under this name; it gets a copy of `given`, and no database.
 */
export async function printed<Given>(
  module: string,
  draw: (given: Given) => Buffer,
  given: Given,
): Promise<Buffer> {
  const worker = resting ?? new Worker(new URL(import.meta.url));
  resting = undefined;
  worker.ref();
  const order: Order = { module, name: draw.name, given };
  worker.postMessage(order);
  // A thread that fails ends, and rejects this.
  const [pdf] = (await once(worker, 'message')) as [Uint8Array];
  worker.unref();
  if (resting) void worker.terminate();
  else resting = worker;
  return Buffer.from(pdf);
}

async function work({ module, name, given }: Order): Promise<void> {
  const { [name]: draw } = (await import(module)) as Record<string, (given: unknown) => Buffer>;
  parentPort!.postMessage(draw!(given));
}

if (!isMainThread) parentPort!.on('message', (order: Order) => void work(order));
