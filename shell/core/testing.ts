/*
 * Gives a test an empty device and a fake server, so that the shell runs without a network.
 * `setUpShell` clears what is stored, replaces `fetch` and `navigator` and configures the test
 * bed, so it has to run before anything is injected. The array it returns keeps growing as
 * requests are made.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import settings from '../environment.json';
import { AppConfig } from './config.ts';
import { forgetDatabase } from './parameters.ts';

export interface Sent {
  readonly method: string;
  readonly path: string;
  readonly headers: Headers;
  readonly body: string;
}
type Answer = (request: Sent) => unknown;

/**
 * The shell on a device of its own, with a server that answers by path: a value as JSON, or a `Response`. Gives what was
 * sent.
 */
export function setUpShell(answers: Record<string, Answer> = {}): Sent[] {
  indexedDB = new IDBFactory();
  forgetDatabase();
  sessionStorage.clear();
  localStorage.clear();
  const sent: Sent[] = [];
  vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
    const { method = 'GET', headers, body, signal } = init;
    // A request aborted beforehand is not recorded; one aborted while its answer is pending is
    // recorded, but still rejects.
    signal?.throwIfAborted();
    // Keys of `answers` have no leading slash and no query: `/api/a?b=1` is looked up as `api/a`.
    const path = new URL(url, 'http://localhost/').pathname.slice(1);
    const request = { method, path, headers: new Headers(headers), body: String(body ?? '') };
    sent.push(request);
    // A path without an answer gives JSON null with status 200, not an error.
    const answer = await answers[path]?.(request);
    signal?.throwIfAborted();
    return answer instanceof Response ? answer : Response.json(answer ?? null);
  });
  vi.stubGlobal('navigator', {
    userAgent: navigator.userAgent,
    onLine: true,
    locks: { request: (_name: string, work: () => unknown) => work() },
  });
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      provideTranslateService(),
      { provide: AppConfig, useValue: new AppConfig(environment) },
    ],
  });
  return sent;
}

const environment = { ...settings, version: 'v3.12.5', clientId: 'client' };

/** An access token with these claims, as the token endpoint sends it. */
export function tokenOf(claims: Record<string, unknown>, secondsLeft = 3600): string {
  // A negative `secondsLeft` gives an expired token; an `exp` among the claims wins over it.
  const exp = Math.floor(Date.now() / 1000) + secondsLeft;
  const part = btoa(JSON.stringify({ exp, ...claims }))
    .replaceAll('+', '-')
    .replaceAll('/', '_');
  return `head.${part}.signature`;
}
