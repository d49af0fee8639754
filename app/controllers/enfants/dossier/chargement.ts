import {
  Component,
  DestroyRef,
  ErrorHandler,
  type Signal,
  computed,
  inject,
  input,
  signal,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Dots } from '#kit/loading/dots';
import { Dossier } from './dossier.ts';

interface Chargement {
  readonly state: Signal<'loading' | 'loaded' | 'failed'>;
  readonly reload: () => Promise<void>;
}

/**
 * Loads what a section shows: now, since a section is made when it is first chosen, and again when the file says so. What
 * stands there stays meanwhile. `load` reads its rows into the cache, or into signals of the section.
 */
export function charger(id: number, load: () => Promise<unknown>): Chargement {
  const errors = inject(ErrorHandler);
  const state = signal<'loading' | 'loaded' | 'failed'>('loading');
  const run = async () => {
    if (state() === 'failed') state.set('loading');
    try {
      await load();
      state.set('loaded');
    } catch (error) {
      if (state() === 'loading') state.set('failed');
      errors.handleError(error);
    }
  };
  inject(DestroyRef).onDestroy(inject(Dossier).register(id, run));
  void run();
  return { state: state.asReadonly(), reload: run };
}

/** `<app-chargement [of]="chargement">…</app-chargement>`: what a section shows once it is loaded. */
@Component({
  selector: 'app-chargement',
  template: `
    @if (of().state() === 'failed') {
      <p role="alert">Ces informations n'ont pas pu être chargées.</p>
      <button matButton="outlined" type="button" (click)="of().reload()">Réessayer</button>
    } @else if (isLoading()) {
      <app-dots />
    }
    <div [hidden]="of().state() !== 'loaded'"><ng-content /></div>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
  imports: [Dots, MatButton],
})
export class ChargementFrame {
  readonly of = input.required<Chargement>();
  protected readonly isLoading = computed(() => this.of().state() === 'loading');
}
