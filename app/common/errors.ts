import { ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { HttpFailure } from '#kit/http/http';
import { missingFile } from '#kit/page/missingFile';
import { Common } from './common.ts';
import { config } from './config.ts';
import { events } from './events.ts';

/** Failures that nobody caught: they go to the console, and to the status line unless they were shown before. */
@Injectable()
export class Errors implements ErrorHandler {
  private readonly injector = inject(Injector);

  handleError(error: unknown): void {
    const { message, stack } = error instanceof Error ? error : new Error(String(error));
    // Browsers report it when a calendar fits itself into a narrow page; nothing is wrong then.
    if (message.includes('ResizeObserver loop')) return;
    console.error(error);
    if (message.startsWith(config.appErrorPrefix)) return;
    const common = this.injector.get(Common);
    if (missingFile.test(message)) return common.broadcast(events.fileMissing);
    common.broadcast(events.tolvanexNotification, {
      message,
      type: 'error',
      // Without an answer from the server the message says it all.
      useToggleDetails: !isUnanswered(error),
      stack: stack ?? '',
    });
  }
}

const isUnanswered = (error: unknown): boolean => {
  const failure = error instanceof Error && error.cause ? error.cause : error;
  return failure instanceof HttpFailure && failure.status === 0;
};
