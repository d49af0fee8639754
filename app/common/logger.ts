import { Injectable, inject } from '@angular/core';
import { Common } from './common.ts';
import type { Notification } from './events.ts';

type Level = 'log' | 'success' | 'warning' | 'error' | 'save' | 'mini';
export type LogFn = (message: string, data?: unknown, showToast?: boolean) => void;

/** Messages for the user: they go to the status line, errors also to the console. */
@Injectable({ providedIn: 'root' })
export class Logger {
  private readonly common = inject(Common);

  /** A log function that names its module in the console. */
  getLogFn(moduleId: string, level: Level = 'log'): LogFn {
    const type: Notification['type'] = level === 'log' ? 'info' : level;
    return (message, data, showToast = true) => {
      if (type === 'error') console.error(`[${moduleId}] ${message}`, data ?? '');
      if (showToast) {
        this.common.broadcast('event:tolvanex-notification', { message, type, stack: new Error().stack });
      }
    };
  }
}
