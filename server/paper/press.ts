import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { draw, type Step } from './sheet.ts';

/** Draws in a thread of its own: hundreds of signatures take seconds, in which nobody else would get an answer. */
export function printed(steps: readonly Step[]): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL(import.meta.url), { workerData: steps });
    worker.once('message', (pdf: Uint8Array) => resolve(Buffer.from(pdf)));
    worker.once('error', reject);
    worker.once('exit', () => reject(new Error('The paper was not drawn.')));
  });
}

if (!isMainThread) parentPort!.postMessage(draw(workerData as readonly Step[]));
