import { Injectable, inject, signal, untracked } from '@angular/core';
import { currentDevice } from '#bridge/device';
import { readStored } from '#bridge/storage';
import { typePersonne } from '#domain/entities/codes';
import { type ClientType, clientTypeOf, databaseOf } from '#domain/rules/clientType';
import { roles } from '#domain/rules/roles';
import { HttpFailure } from '#kit/http/http';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { events } from '../common/events.ts';
import { Logger } from '../common/logger.ts';
import { callParent } from '../common/parent.ts';
import { Database } from './database.ts';
import { NetworkManager, type NetworkRequest } from './networkManager.ts';
import { quietly } from './networkRules.ts';
import { type RefreshResult, Tokens } from './tokens.ts';
import {
  type Installation,
  loadInstallations,
  loadRoles,
  loadUserOption,
  nobody,
  restoreUserInformation,
  storeUserInformation,
} from './userInformation.ts';

export type { Installation };

const sessionKeys = [
  'accessToken',
  'refreshToken',
  'roles',
  'module',
  'userId',
  'installations',
  'installationId',
  'installationNom',
  'installationVille',
  'clientType',
];

/** Whoever holds one of these looks after the home daycares. */
const office = [roles.admin, roles.rapport_visite, roles.inspection, roles.bureau];

/** The session that the shell hands over (tokens, profile) and what the server says of its user. */
@Injectable({ providedIn: 'root' })
export class Security {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly logger = inject(Logger);
  private readonly networkManager = inject(NetworkManager);
  private readonly tokens = inject(Tokens);

  /** Set by the layout; screens read it to know whether to start again. */
  readonly isLoggedIn = signal(false);
  readonly user = signal(nobody);
  private readonly documentTypes = signal<readonly number[]>([]);
  private readonly loggingCompleted = signal(false);

  private signedOut = false;
  /** The server hears of the installation chosen last. */
  private telling?: AbortController;

  constructor() {
    this.networkManager.session = this;
  }

  getAccessToken(): string | null {
    return this.tokens.access;
  }

  getRefreshToken(): string | null {
    return this.tokens.refresh;
  }

  getDeviceId(): string | null {
    return readStored('deviceId');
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

  /** Key of the chosen profile. */
  getModule(): string | null {
    return readStored('module');
  }

  getModuleDBPart(): string | undefined {
    return databaseOf(this.getModule());
  }

  getClientType(): string | null {
    return readStored('clientType');
  }

  /** 1: a parent. */
  getPersonneType(): number {
    return parseInt(readStored('personneType') ?? '');
  }

  getType(): ClientType {
    return clientTypeOf(this.getModule(), this.getClientType());
  }

  isServiceRemplacement(): boolean {
    return this.getType() === 'SR_CPE';
  }

  isSchool(): boolean {
    return this.getType() === 'ECOLE';
  }

  isBC(): boolean {
    return this.getType() === 'BC';
  }

  /** She has a home daycare, and works with her office. Its agents may be employees too. */
  isProvider(): boolean {
    return this.isBC() && this.getPersonneType() === typePersonne.employe && !this.isUserInRoles(office);
  }

  isCPE(): boolean {
    return this.getType() === 'CPE';
  }

  isUserInRole(role: string): boolean {
    return this.user().roles?.includes(role) ?? false;
  }

  /** Any of the roles is enough; nothing asked is always granted. */
  isUserInRoles(required?: readonly string[]): boolean {
    return !required?.length || required.some((role) => this.isUserInRole(role));
  }

  isWithoutRole(): boolean {
    return this.user().roles === null;
  }

  getInstallations(): readonly Installation[] {
    return this.user().installations;
  }

  getInstallationId(): number | null {
    return this.user().installation?.id ?? null;
  }

  getInstallationNom(): string | null {
    return this.user().installation?.nom ?? null;
  }

  getInstallationVille(): string | null {
    return this.user().installation?.ville ?? null;
  }

  isOpenWeekend(): boolean {
    return this.getInstallations().find(({ id }) => id === this.getInstallationId())?.weekend ?? false;
  }

  /** Changes the current installation, here and on the server. */
  async updateInstallation(id: number, nom: string | null, ville: string | null): Promise<void> {
    if (id !== this.getInstallationId()) {
      this.user.update((user) => ({ ...user, installation: { id, nom, ville } }));
      // Without a connection it holds for this device, until it is back.
      if (untracked(this.database.isOnline)) await this.tellInstallation(id);
    }
    await this.storeUser();
  }

  /**
   * The screens wait for it, since the server may answer by it, but not for a network that is gone: children arrive
   * where she is now.
   */
  private async tellInstallation(installationId: number): Promise<void> {
    this.telling?.abort();
    const { signal } = (this.telling = new AbortController());
    const tell = async (more: Partial<NetworkRequest>) => {
      await this.get('Account/setInstallation', { params: { installationId }, signal, ...more });
      this.logger.getLogFn('security', 'save')('');
    };
    try {
      await tell({ ...quietly, timeout: 5000 });
    } catch {
      const untilItArrives = {
        isUnseen: true,
        timeBeforelongLoadingMessage: -1,
        nbTryBeforeMessage: Infinity,
      };
      tell(untilItArrives).catch(() => {
        if (!signal.aborted) this.logger.getLogFn('security', 'warning')('Installation non-enregistrée.');
      });
    }
  }

  /** Somebody has added, renamed or archived one: the choice of installations follows at once. */
  async refreshInstallations(): Promise<void> {
    const installations = await loadInstallations(async <T>(path: string) => (await this.get<T>(path)).data);
    const current = installations.find(({ id }) => id === this.getInstallationId());
    this.user.update((user) => ({ ...user, installations, installation: current ?? user.installation }));
    const [first] = installations;
    if (!current && first && this.getInstallationId() !== -1)
      return this.updateInstallation(first.id, first.nom, first.ville);
    await this.storeUser();
  }

  /** The signed-in user's person. */
  getUserId(): string | null {
    return this.user().userId;
  }

  /** The user's home daycare, when the user is a provider. */
  getMfId(): string | null {
    return this.user().mfId;
  }

  /** The user belongs to the staff of the system's maker. */
  isTolvanex(): boolean {
    return this.user().isTolvanex;
  }

  /** Any of the types is enough; nothing asked is always granted. */
  isDocEnfantActivated(types?: readonly number[]): boolean {
    return !types?.length || types.some((type) => this.documentTypes().includes(type));
  }

  /** Reads again which child documents the client uses; the menus follow. */
  async updateDocumentTypeDefaut(): Promise<void> {
    await this.loadDocumentTypes();
    this.common.broadcast(events.updateNav);
  }

  /** Reads the user's roles again once she has changed her own; the menus follow. */
  async updateRoles(): Promise<void> {
    const roles = await loadRoles(async <T>(path: string) => (await this.get<T>(path)).data);
    this.user.update((user) => ({ ...user, roles }));
    await this.storeUser();
    this.common.broadcast(events.updateNav);
  }

  isLoggingCompleted(): boolean {
    return this.loggingCompleted();
  }

  /**
   * Renews the session that the shell left and loads the user's information. The outcome is an event: `setAdapter`,
   * `loginNoRoles`, `loginCancelled` or `loggedOut`. One that is new serves while it is renewed.
   */
  async isTokenValid(isNew = false): Promise<boolean> {
    const renewal = this.networkManager.untilAnswered(() => this.refreshToken(true));
    if (isNew) {
      this.tokens.trustNew();
      void this.networkManager.loadSettings();
    }
    const information = isNew ? this.getUserInfoRemote(true) : undefined;
    information?.catch(() => undefined); // told below
    const result = await renewal;
    if (!result || !result.valid) {
      await this.clearLocalSecurity();
      this.common.broadcast(events.loginCancelled);
      this.logout();
      return false;
    }
    void this.networkManager.loadSettings();
    try {
      await (information ?? this.getUserInfoRemote());
      return true;
    } catch {
      // The session itself is good: the user can try again with it.
      this.common.broadcast(events.loginCancelled);
      return false;
    }
  }

  isAccessTokenAboutToExpired(): boolean {
    return this.tokens.isAboutToExpire();
  }

  refreshToken(fromLogin = false): Promise<RefreshResult | false> {
    return this.tokens.renew(fromLogin);
  }

  /** Can the server be reached? `requiredAuthorization`: with this session? Never fails. */
  async hasInternetConnection(requiredAuthorization = false): Promise<boolean> {
    try {
      await this.networkManager.http({
        ...quietly,
        url: `${config.remoteServiceName}/ping`,
        raiseErrorIfOffline: true,
      });
      return true;
    } catch (error) {
      const status = error instanceof HttpFailure ? error.status : 0;
      return !requiredAuthorization && (status === 401 || status === 400);
    }
  }

  /**
   * Loads what the server knows of the user: her roles first, or all `atOnce`. The outcome is an event; only a failure of
   * the roles is thrown.
   */
  async getUserInfoRemote(atOnce = false): Promise<void> {
    const get = async <T>(path: string): Promise<T> => (await this.get<T>(path)).data;
    const counted = async <T>(answer: Promise<T>): Promise<T> => {
      const value = await answer;
      this.common.broadcast(events.progressStep, { step: 1 });
      return value;
    };
    const askMore = () =>
      Promise.all([
        counted(loadInstallations(get)),
        counted(loadUserOption(get)),
        get<boolean>('Account/IsTolvanex').catch(() => false),
        this.loadDocumentTypes(),
      ]);
    const asked = atOnce ? askMore() : undefined;
    asked?.catch(() => undefined); // told below
    const roles = await counted(loadRoles(get));
    this.user.update((user) => ({ ...user, roles }));
    if (!roles) return this.common.broadcast(events.loginNoRoles);
    try {
      const [installations, option, isTolvanex] = await (asked ?? askMore());
      const mfId = option.mfId ?? this.getMfId();
      this.user.set({ roles, installations, ...option, mfId, isTolvanex });
    } catch {
      return this.common.broadcast(events.loginCancelled);
    }
    await this.storeUser();
    this.loggingCompleted.set(true);
    this.common.broadcast(events.setAdapter);
  }

  private async loadDocumentTypes(): Promise<void> {
    const url = `${config.remoteServiceName}/enfant_document_type_defaut`;
    const { data } = await this.networkManager.http<{ enfant_document_type_id: number }[]>({ url });
    this.documentTypes.set(data.map(({ enfant_document_type_id }) => enfant_document_type_id));
  }

  /** Where the network goes again, the copies serve once more: with the installations that were taken along. */
  private async storeUser(): Promise<void> {
    const { copiedAt, isOnline } = this.database;
    if (untracked(() => isOnline() && copiedAt() !== null)) return;
    await storeUserInformation(this.database, this.user());
  }

  /**
   * Work without a connection must not begin with the rights of whoever used the device before, nor in an installation
   * that was not taken along. `taken`: the ids of those that were, when there was a choice.
   */
  async storeAllParams(taken: readonly number[] = []): Promise<void> {
    const user = this.user();
    const installations = user.installations.filter(({ id }) => !taken.length || taken.includes(id));
    const installation = installations.find(({ id }) => id === user.installation?.id) ?? installations[0];
    const offline = { ...user, installations, installation: installation ?? user.installation };
    if (await storeUserInformation(this.database, offline)) return;
    throw new Error("L'appareil n'a pas pu garder votre profil.");
  }

  /** Brings back what the last session stored, for work without a connection. */
  async readAllParams(): Promise<void> {
    this.user.set(await restoreUserInformation(this.database));
  }

  /** Ends the session, once a page: the shell then signs out too. `isAsked`: the user wants it. */
  logout(isAsked = false): void {
    if (this.signedOut) return;
    this.signedOut = true;
    void this.signOut(isAsked);
  }

  private async signOut(isAsked: boolean): Promise<void> {
    try {
      const url = `${config.getApiUrl}Account/Logout`;
      // One try: nobody waits for a connection with an open session.
      await this.networkManager.http({
        method: 'POST',
        url,
        ofSession: true,
        noRetryDialog: true,
        nbTryBeforeMessage: 1,
      });
    } catch (error) {
      console.warn('The server does not know of the sign-out.', error);
    }
    await this.clearLocalSecurity();
    this.common.broadcast(events.loggedOut, { isAsked });
  }

  async clearLocalSecurity(): Promise<void> {
    for (const key of sessionKeys) this.database.removeFromStorage(key);
    await this.database.deleteLocalParams();
    this.user.set(nobody);
  }

  /** Opens a view of the desktop host with this session; does nothing elsewhere. */
  async callDesktopIntegration(name: string): Promise<void> {
    if (currentDevice()?.platform !== 'desktop') return;
    const userName = await this.getUserName();
    const fields = [
      `:open${name}`,
      this.getRefreshToken(),
      this.getModule(),
      this.getPersonneType(),
      this.getClientType(),
      config.client_id,
      this.getDeviceId(),
      userName,
    ];
    callParent({ type: 'webview_post_message', message: fields.join(';') });
  }

  private get<T>(path: string, more: Partial<NetworkRequest> = {}) {
    return this.networkManager.http<T>({ url: config.getApiUrl + path, ...more });
  }
}
