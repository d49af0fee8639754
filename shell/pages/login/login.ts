import { Component, DestroyRef, Injector, afterNextRender, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { readStored } from '#bridge/storage';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { AlertService } from '../../core/alert.ts';
import { AuthService } from '../../core/auth.ts';
import { AppConfig } from '../../core/config.ts';
import { frameAddress, prepareFrame } from '../../core/frame.ts';
import { HttpService } from '../../core/http.ts';
import { KeycloakService } from '../../core/keycloak.ts';
import { ModalService } from '../../core/modal.ts';
import { modals } from '../../core/modals.ts';
import { ProfileStep, defaultUrl } from '../../core/profileStep.ts';
import { StorageService } from '../../core/storage.ts';
import { Logo } from '../parts/logo.ts';
import { Policies } from '../parts/policies.ts';
import { AppShortcutsComponent } from '../shortcuts/shortcuts.ts';

/** How the e-mail sign-in and the registration end; nothing when the user closes them. */
export interface LoginResult {
  readonly action: 'login' | 'register' | 'reset';
  readonly username: string;
}

const dialogs = {
  login: async () => (await import('./emailLogin.ts')).EmailLoginModalComponent,
  register: async () => (await import('./register.ts')).RegisterModalComponent,
  reset: async () => (await import('./resetPassword.ts')).ResetPasswordModalComponent,
  profile: modals.SelectProfileModalComponent,
};

type Partner = 'apple' | 'google' | 'facebook' | 'microsoft';
const partnerIcons: readonly [partner: Partner, icon: string][] = [
  ['apple', 'fa-apple'],
  ['google', 'fa-google'],
  ['facebook', 'fa-facebook'],
  ['microsoft', 'fa-microsoft'],
];

/** The first page of everyone without a session. */
@Component({
  selector: 'app-login',
  templateUrl: './login.html',
  styleUrl: './login.scss',
  imports: [AppShortcutsComponent, Icon, Logo, Policies, TranslatePipe],
})
export class LoginPage {
  private readonly alerts = inject(AlertService);
  private readonly auth = inject(AuthService);
  private readonly config = inject(AppConfig);
  private readonly http = inject(HttpService);
  private readonly keycloak = inject(KeycloakService);
  private readonly modals = inject(ModalService);
  private readonly profileStep = inject(ProfileStep);
  private readonly router = inject(Router);
  private readonly storage = inject(StorageService);
  private readonly injector = inject(Injector);
  private readonly owner = inject(DestroyRef);

  protected readonly version = this.config.version;
  /** Why the last session has ended, and whether something of it waits for its user. */
  protected readonly endings = signal<readonly string[]>([]);
  protected readonly wide = media('(width >= 992px)');
  protected readonly loading = this.profileStep.busy;
  private readonly isLoginPartnersAvailable = signal<Partial<Record<Partner, boolean>>>({});
  protected readonly partners = computed(() =>
    partnerIcons
      .filter(([partner]) => this.isLoginPartnersAvailable()[partner])
      .map(([partner, icon]) => ({ icon, picture: this.config.environment.partnerMarks?.[partner] })),
  );

  constructor() {
    void this.explainEnd();
    void this.start(inject(ActivatedRoute).snapshot.data['open']);
    void this.getIsLoginPartnersAvailable();
    // The dialogs are there at the first tap.
    afterNextRender(() => setTimeout(() => Object.values(dialogs).forEach((load) => void load()), 500));
  }

  /** Addresses below `login` name a dialog to open at once. */
  private async start(dialog?: LoginResult['action'] | 'profile'): Promise<void> {
    const isAuthenticated = await this.auth.isAuthenticated();
    if (dialog === 'profile') {
      if (isAuthenticated) await this.profileStep.run();
    } else if (!isAuthenticated || (await this.leaveSession())) {
      setTimeout(() => void this.prepareWork(), 700);
      if (dialog) await this.open({ action: dialog, username: '' });
    }
  }

  private async explainEnd(): Promise<void> {
    await this.auth.kept;
    const end = readStored('sessionEnd');
    if (!end) return;
    const reason = end === 'elsewhere' ? 'SESSION_ENDED_ELSEWHERE' : 'SESSION_ENDED';
    this.endings.set([reason, ...(readStored('unsaved') ? ['SESSION_UNSAVED'] : [])]);
  }

  /** While the user types, the menus and the management application get ready. */
  private async prepareWork(): Promise<void> {
    // One that begins without a connection works with other data.
    if (!(await this.storage.isOnline())) return;
    const [{ FrameService }] = await Promise.all([
      import('../menu/frameService.ts'),
      import('../menu/routes.ts'),
      import('../menu/sub.ts'),
    ]);
    if (this.owner.destroyed) return;
    this.injector.get(FrameService); // hears the frame from its first word
    prepareFrame(frameAddress(this.storage.last_route()));
  }

  /** Someone who is still signed in goes back to work, or leaves the place to another user. */
  private async leaveSession(): Promise<boolean> {
    const leave = await this.alerts.messageWithActionOKCancel(
      'CONFIRMATION',
      'ALREADY_LOGGED',
      'LOGIN',
      'HOME',
    );
    if (leave) await this.auth.logout();
    else await this.router.navigateByUrl(defaultUrl, { replaceUrl: true });
    return leave;
  }

  private async getIsLoginPartnersAvailable(): Promise<void> {
    try {
      const url = `${this.config.hostName}api/account/isLoginPartnersAvailable`;
      this.isLoginPartnersAvailable.set(await this.http.getOnce(url));
    } catch {
      // Without an answer the e-mail sign-in is the only one.
    }
  }

  /** Opens the dialog of an action, and the one that follows from its result. */
  protected async open({ action, username }: LoginResult): Promise<void> {
    if (action === 'login') await this.connectEmail(username);
    else if (action === 'register') await this.register(username);
    else await this.reset(username);
  }

  protected async connectEmail(username = ''): Promise<void> {
    const result = await this.modals.openFrom<LoginResult>(dialogs.login, { username });
    if (result?.action === 'login') await this.profileStep.run();
    else if (result) await this.open(result);
  }

  protected async register(username = ''): Promise<void> {
    const result = await this.modals.openFrom<LoginResult>(dialogs.register, { username });
    if (result) await this.connectEmail(result.username);
  }

  private async reset(username: string): Promise<void> {
    await this.modals.openFrom(dialogs.reset, { username });
  }

  protected loginKeycloak(): void {
    void this.keycloak.login('fr-CA');
  }
}
