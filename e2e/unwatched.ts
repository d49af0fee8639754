import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { frameId } from '#bridge/messages';
import { Person } from './app.ts';
import { findChromium } from './chromium.ts';

const options = ['--headless', '--no-sandbox', '--remote-debugging-port=0', '--window-size=820,1180'];

interface FrameTree {
  readonly frame: { readonly id: string; readonly name?: string };
  readonly childFrames?: readonly FrameTree[];
}

/**
 * The only tab of a browser, which nobody watches once `prepare` is done: what tells a test of each request and message
 * takes a slow processor a quarter of a second for one screen.
 */
export class UnwatchedTab {
  private readonly socket: WebSocket;
  private readonly answers = new Map<number, (answer: unknown) => void>();
  private readonly program: ChildProcess;
  private readonly folder: string;
  private context?: number;

  private constructor(socket: WebSocket, program: ChildProcess, folder: string) {
    this.socket = socket;
    this.program = program;
    this.folder = folder;
    socket.addEventListener('message', ({ data }) => {
      const { id, result } = JSON.parse(String(data)) as { id: number; result: unknown };
      this.answers.get(id)?.(result);
    });
  }

  static async open(address: string, prepare: (person: Person) => Promise<unknown>): Promise<UnwatchedTab> {
    const folder = await mkdtemp(join(tmpdir(), 'browser-'));
    const program = spawn(findChromium()!, [...options, `--user-data-dir=${folder}`, 'about:blank'], {
      stdio: ['ignore', 'ignore', 'pipe'],
      detached: true,
      env: { ...process.env, TZ: 'America/Montreal' },
    });
    const endpoint = await new Promise<string>((found) => {
      program.stderr.on('data', (text) => {
        const [url] = /ws:\S+/.exec(String(text)) ?? [];
        if (url) found(url);
      });
    });
    const driver = await chromium.connectOverCDP(endpoint);
    const [page] = driver.contexts()[0]!.pages();
    await page!.goto(address);
    await prepare(new Person(page!));
    await driver.close(); // the browser itself stays open

    const list = await fetch(`http://${new URL(endpoint).host}/json`);
    const tabs = (await list.json()) as { type: string; webSocketDebuggerUrl: string }[];
    const socket = new WebSocket(tabs.find(({ type }) => type === 'page')!.webSocketDebuggerUrl);
    await once(socket, 'open');
    return new UnwatchedTab(socket, program, folder);
  }

  /** A command of the DevTools protocol. */
  send<Answer>(method: string, params: object = {}): Promise<Answer> {
    const id = this.answers.size;
    this.socket.send(JSON.stringify({ id, method, params }));
    return new Promise((done) => this.answers.set(id, done as (answer: unknown) => void));
  }

  /** Runs a function in the frame of the management application, beside its own scripts: those may evaluate no text. */
  async run<T, Result>(work: (value: T) => Result | Promise<Result>, value?: T): Promise<Result> {
    this.context ??= await this.contextOfFrame();
    const answer = await this.send<{ result: { value: Result }; exceptionDetails?: object }>(
      'Runtime.evaluate',
      {
        expression: `(${String(work)})(${JSON.stringify(value)})`,
        contextId: this.context,
        awaitPromise: true,
        returnByValue: true,
      },
    );
    if (answer.exceptionDetails) throw new Error(JSON.stringify(answer.exceptionDetails));
    return answer.result.value;
  }

  private async contextOfFrame(): Promise<number> {
    const { frameTree } = await this.send<{ frameTree: FrameTree }>('Page.getFrameTree');
    const frame = frameTree.childFrames!.find(({ frame }) => frame.name === frameId)!.frame.id;
    const world = { frameId: frame, worldName: 'measurements' };
    return (await this.send<{ executionContextId: number }>('Page.createIsolatedWorld', world))
      .executionContextId;
  }

  async close(): Promise<void> {
    const closed = once(this.program, 'exit');
    process.kill(-this.program.pid!, 'SIGKILL'); // its command may be a script that has started the browser
    await closed;
    await rm(this.folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
