import { Component, inject } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import { AuthService } from './auth.ts';
import { EventBus } from './eventBus.ts';
import { StorageService } from './storage.ts';

/** The outer application: sign-in, session, menus and the frame of the daily work. */
@Component({ selector: 'app-root', template: '<router-outlet />', imports: [RouterOutlet] })
export class App {
  private readonly auth = inject(AuthService);
  private readonly storage = inject(StorageService);
  private readonly router = inject(Router);

  constructor() {
    inject(EventBus).subscribe('internal_logout', () => this.internalLogout());
  }

  private internalLogout(): void {
    void this.auth.logout();
    void this.router.navigateByUrl('/login', { replaceUrl: true });
    this.storage.last_root('');
    this.storage.last_route('');
  }
}
