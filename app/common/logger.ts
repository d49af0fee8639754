import { Injectable, inject } from '@angular/core';
import type { Text } from '#kit/markup/markup';
import { Common } from './common.ts';
import { type Notification, events } from './events.ts';

type Level = 'log' | 'success' | 'warning' | 'error' | 'save' | 'mini';
type LogFn = (message: Text, data?: unknown, showToast?: boolean) => void;

/** Messages for the user: they go to the status line, errors also to the console. */
@Injectable({ providedIn: 'root' })
export class Logger {
  private readonly common = inject(Common);

  /** A log function that names its module in the console. */
  getLogFn(moduleId: string, level: Level = 'log'): LogFn {
    return (message, data, showToast = true) => this.logIt(level, message, data, moduleId, showToast);
  }

  private logIt(level: Level, message: Text, data: unknown, source: string, showToast: boolean): void {
    const type: Notification['type'] = level === 'log' ? 'info' : level;
    if (type === 'error') console.error(`[${source}]`, message, data ?? '');
    if (!showToast) return;
    this.common.broadcast(events.tolvanexNotification, {
      message: type === 'save' ? 'Enregistrement effectué' : message,
      type,
      useToggleDetails: type === 'error',
      stack: new Error().stack,
    });
  }
}
