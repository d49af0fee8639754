import { Component, DestroyRef, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressBar } from '@angular/material/progress-bar';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { wait } from '#kit/timing/wait';
import { Common } from '../../common/common.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { events } from '../../common/events.ts';
import { Logger } from '../../common/logger.ts';
import { Modal } from '../../common/modal/modal.ts';
import { Datacontext } from '../datacontext.ts';
import { orTell } from '../failure.ts';
import { type AccueilHub, ServiceChart } from '../serviceChart.ts';
import {
  type SynchroJob,
  type Transfer,
  afterCount,
  isTransfer,
  notBegun,
  transferOf,
} from '../synchroJobs.ts';
import { SynchroServer } from '../synchroServer.ts';
import { reasonOf } from '../networkRules.ts';

const pollInterval = 10_000;
/** The connection to the hub mostly stands; a new one takes a moment. */
const hubPatience = 30_000;

const failed = "Une erreur est survenue, essayez à nouveau. Si l'erreur persiste, communiquez avec nous.";

const running = (what: string, until: string) => ({ what, until }) as const;
const texts = {
  Data: running(
    'Une importation est présentement en cours.',
    "Veuillez patienter. La page se réactivera automatiquement lorsque l'importation sera complétée.",
  ),
  Door: running(
    'Une synchronisation est présentement en cours.',
    'Veuillez patienter. La page se réactivera automatiquement lorsque la synchronisation sera complétée.',
  ),
  transfer: running(
    'Une exportation est présentement en cours.',
    "Cette page est non-disponible durant l'exportation. Veuillez patienter. La page se réactivera automatiquement lorsque l'exportation sera complétée.",
  ),
} as const;

/** Shows how far a job of the server is. */
@Component({
  selector: 'app-synchro-modal',
  templateUrl: './synchroModal.html',
  styleUrl: '../../common/modal/box.scss',
  imports: [Dots, Icon, MatButton, MatProgressBar],
})
export class SynchroModal {
  readonly modal = inject<Modal<SynchroJob, never>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly hub = inject(ServiceChart);
  private readonly server = inject(SynchroServer);
  private readonly tell = inject(Logger).getLogFn('synchro', 'success');
  private readonly job = this.modal.params;

  protected readonly isTransfer = isTransfer(this.job);
  protected readonly canRetry = !('isTransfering' in this.job);
  protected readonly texts =
    texts[this.job.type === 'Data' || this.job.type === 'Door' ? this.job.type : 'transfer'];
  protected readonly title = signal('');
  /** Nothing is known yet. */
  protected readonly loading = signal(true);
  protected readonly error = signal('');
  /** Each try has its number: what an earlier one still hears counts no more. */
  private readonly attempt = signal(0);

  /** Nothing has begun on the server. */
  protected readonly isRefused = signal(false);
  /** The server has the job, and tells over this connection how it goes. */
  private readonly asked = signal(false);

  constructor() {
    // What was told during a cut does not come again.
    inject(Common).on(events.hubStarted, () => this.asked() && this.raiseError());
    inject(DestroyRef).onDestroy(() => this.attempt.set(-1));
    // An import that ends is no end of an export: the service tells of all jobs over one connection.
    if (this.job.type === 'Door') this.follows('sync_door', 'Synchronisation en cours');
    else if (this.job.type === 'Data') this.follows('sync', 'Importation en cours');
    else this.hear('exportError', () => this.raiseError());
    void this.retry();
  }

  private follows(job: 'sync_door' | 'sync', title: string): void {
    this.hear(`${job}_started`, () => this.begun(title));
    this.hear(`${job}_completed`, (error?: string | null) => (error ? this.raiseError(error) : this.done()));
    this.hear(`${job}_error`, () => this.raiseError());
  }

  private hear<E extends keyof AccueilHub['client']>(event: E, handler: AccueilHub['client'][E]): void {
    inject(DestroyRef).onDestroy(this.hub.on(event, handler));
  }

  private begun(title: string): void {
    this.title.set(title);
    this.loading.set(false);
  }

  /** Nothing on the screen shows that a door knows its badges, or that everybody was here already. */
  private done(): void {
    this.modal.close();
    this.tell('Traitement effectué.');
  }

  private raiseError(text = failed): void {
    this.attempt.update((attempt) => attempt + 1);
    this.loading.set(false);
    this.title.set('Erreur');
    this.error.set(text);
  }

  protected async retry(): Promise<void> {
    this.attempt.update((attempt) => attempt + 1);
    this.title.set('Connexion en cours');
    this.loading.set(true);
    this.error.set('');
    this.asked.set(false);
    this.isRefused.set(false);
    try {
      await this.run(this.attempt());
    } catch (error) {
      this.isRefused.set(!!reasonOf(error));
      this.raiseError(reasonOf(error));
    }
  }

  private async run(attempt: number): Promise<void> {
    const { job } = this;
    if (isTransfer(job)) return this.transfer(job, attempt);
    const key = await this.publicKey();
    if (job.type === 'Data') await this.hub.invoke('sync', key, !!job.syncEmploye);
    else await this.hub.invoke('syncDoor', key, job.id);
    this.asked.set(true);
  }

  private async transfer(job: Transfer, attempt: number): Promise<void> {
    this.begun('Exportation en cours');
    if (!('isTransfering' in job)) {
      const key = await this.publicKey();
      await this.server.begin(job);
      await this.hub.invoke(job.type, key);
    }
    await this.follow(job, attempt);
  }

  private async follow({ type }: Transfer, attempt: number): Promise<void> {
    for (let progress = notBegun; ; await wait(pollInterval)) {
      if (this.attempt() !== attempt) return;
      const answered = await this.server.count(type);
      if (this.attempt() !== attempt) return;
      const { state, ...now } = afterCount(progress, answered);
      if (state === 'stalled') return this.raiseError(transferOf[type].stalled);
      if (state === 'done') {
        await this.confirmDialog.show('Traitement effectué.');
        return this.modal.close();
      }
      progress = now;
    }
  }

  /** By which the hub knows the client, once the hub is there. */
  private async publicKey(): Promise<string> {
    for (let waited = 0; !this.hub.connected(); waited += 100) {
      if (waited >= hubPatience) throw new Error('No hub');
      await wait(100);
    }
    const [client] = await this.datacontext.bureau_coord.base.getAll();
    return client!.public_key!;
  }

  /** Ends the transfer on the server too, where one may have begun. */
  protected async cancel(): Promise<void> {
    const { job } = this;
    const what = "L'exportation n'a pas pu être arrêtée";
    if (isTransfer(job) && !this.isRefused())
      await orTell(this.confirmDialog, what, this.server.cancel(job.type));
    this.modal.close();
  }
}
