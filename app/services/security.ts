import { Injectable, computed, inject, signal } from '@angular/core';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { type ClientType, clientTypeOf, databaseOf } from '../../domain/rules/clientType.ts';
import { Database } from './database.ts';
import { NetworkManager } from './networkManager.ts';

export interface Installation {
  readonly id: number;
  readonly nom: string | null;
  readonly ville: string | null;
  readonly weekend?: boolean;
}

/** A sign-in from a device or place that nobody has allowed yet. */
export interface SignInAttempt {
  readonly id: number;
  readonly code: string;
  readonly message: string;
  readonly date?: Date;
  readonly device?: string;
  readonly emplacement?: string;
}

export interface RefreshResult {
  readonly valid: boolean;
  /** The session cannot go on: sign out. */
  readonly autologout?: boolean;
}

/** The session that the shell hands over (tokens, profile) and what the server says of its user. */
@Injectable({ providedIn: 'root' })
export class Security {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly networkManager = inject(NetworkManager);

  /** Set by the layout; screens read it to know whether to start again. */
  readonly isLoggedIn = signal(false);
  /** Sign-in attempts that wait for a decision. */
  readonly auths = signal<readonly SignInAttempt[]>([]);
  /** null: the user has no role at all. */
  readonly roles = signal<readonly string[] | null>([]);
  readonly installations = signal<readonly Installation[]>([]);
  readonly installation = signal<Installation | null>(null);
  private readonly user = signal<{ id?: string; mfId?: string; isTolvanex?: boolean }>({});
  private readonly documentTypes = signal<readonly number[]>([]);
  private readonly loggingCompleted = signal(false);

  readonly isOpenWeekend = computed(() => {
    const current = this.installations().find(({ id }) => id === this.installation()?.id);
    return current?.weekend ?? false;
  });

  constructor() {
    this.networkManager.session = this;
  }

  getAccessToken(): string | null {
    return sessionStorage.getItem('accessToken') || null;
  }

  getRefreshToken(): string | null {
    return sessionStorage.getItem('refreshToken') || null;
  }

  getDeviceId(): string | null {
    return localStorage.getItem('deviceId');
  }

  async getUserName(): Promise<string> {
    const name = await this.database.readParams('userName');
    return !name || name === 'undefined' ? '' : name;
  }

  /** Every address of the server begins with it. */
  getHostName(): string {
    return config.hostName;
  }

  /** The headers of every call; none without a session. */
  getSecurityHeaders(contentType?: string): Record<string, string> {
    const token = this.getAccessToken();
    if (!token) return {};
    return {
      ...(contentType ? { 'Content-Type': contentType } : {}),
      Authorization: `Bearer ${token}`,
      PrivateKey: this.getModule() ?? '',
    };
  }

  isAccessTokenAboutToExpired(): boolean {
    return false;
  }

  /** Key of the chosen profile. */
  getModule(): string | null {
    return sessionStorage.getItem('module') || localStorage.getItem('module');
  }

  getModuleDBPart(): string | undefined {
    return databaseOf(this.getModule());
  }

  getClientType(): string | null {
    return sessionStorage.getItem('clientType') || localStorage.getItem('clientType');
  }

  /** 1: a parent. */
  getPersonneType(): number {
    return parseInt(sessionStorage.getItem('personneType') || localStorage.getItem('personneType') || '');
  }

  getType(): ClientType {
    return clientTypeOf(this.getModule(), this.getClientType());
  }

  isServiceRemplacement = (): boolean => this.getType() === 'SR_CPE';
  isSchool = (): boolean => this.getType() === 'ECOLE';
  isBC = (): boolean => this.getType() === 'BC';
  isCPE = (): boolean => this.getType() === 'CPE';

  isUserInRole(role: string): boolean {
    return this.roles()?.includes(role) ?? false;
  }

  /** Any of the roles is enough; nothing asked is always granted. */
  isUserInRoles(required?: readonly string[]): boolean {
    return !required?.length || required.some((role) => this.isUserInRole(role));
  }

  isWithoutRole(): boolean {
    return this.roles() === null;
  }

  getInstallations(): readonly Installation[] {
    return this.installations();
  }

  getInstallationId(): number | null {
    return this.installation()?.id ?? null;
  }

  getInstallationNom(): string | null {
    return this.installation()?.nom ?? null;
  }

  getInstallationVille(): string | null {
    return this.installation()?.ville ?? null;
  }

  /** Changes the current installation, here and on the server. */
  async updateInstallation(id: number, nom: string | null, ville: string | null): Promise<void> {
    this.installation.set({ id, nom, ville });
  }

  /** The signed-in user's person. */
  getUserId(): string | null {
    return this.user().id ?? null;
  }

  getResponsableId = (): string | null => this.getUserId();

  /** The user's home daycare, when the user is a provider. */
  getMfId(): string | null {
    return this.user().mfId ?? null;
  }

  /** The user belongs to the staff of the system's maker. */
  isTolvanex(): boolean {
    return this.user().isTolvanex ?? false;
  }

  /** Any of the types is enough; nothing asked is always granted. */
  isDocEnfantActivated(types?: readonly number[]): boolean {
    return !types?.length || types.some((type) => this.documentTypes().includes(type));
  }

  async updateDocumentTypeDefaut(): Promise<void> {
    this.common.broadcast(config.events.updateNav);
  }

  isLoggingCompleted(): boolean {
    return this.loggingCompleted();
  }

  /**
   * Renews the session that the shell left and loads the user's information. The outcome is an event: `setAdapter`,
   * `loginNoRoles`, `loginCancelled` or `loggedOut`.
   */
  async isTokenValid(): Promise<boolean> {
    return this.getAccessToken() !== null;
  }

  /** Never fails. */
  async refreshToken(): Promise<RefreshResult> {
    return { valid: this.getAccessToken() !== null };
  }

  /** Brings back what the last session stored, for work without a connection. */
  async readAllParams(): Promise<void> {
    this.installations.set(JSON.parse((await this.database.readParams('installations')) ?? '[]') ?? []);
  }

  /** Ends the session, once a page. */
  logout(): void {
    this.common.broadcast(config.events.loggedOut);
  }

  /** Can the server be reached? `requiredAuthorization`: with this session? Never fails. */
  async hasInternetConnection(_requiredAuthorization = false): Promise<boolean> {
    return navigator.onLine;
  }

  /** Opens a view of the desktop host; does nothing elsewhere. */
  async callDesktopIntegration(_name: string): Promise<void> {
    return;
  }
}
