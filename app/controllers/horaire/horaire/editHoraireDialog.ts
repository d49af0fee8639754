import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { de } from '#domain/rules/noms';
import { ChoiceField } from '#kit/fields/choice';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { absence, listesDe } from '../horaires/listes.ts';
import { plage } from '../service/temps.ts';
import { type Evenement, laissePlace } from './evenement.ts';

/** A shift of the calendar: another code, or somebody to replace her. Gives what comes next, once it is saved. */
@Component({
  selector: 'app-edit-horaire-dialog',
  template: `
    <app-modal title="Horaire">
      <app-choice label="Code" [choices]="codes" [(value)]="codeId" />
      <p>
        <b>{{ evenement.horaire.personne?.nomcomplet }}</b>
        @for (texte of textes; track $index) {
          <br />
          {{ texte }}
        }
      </p>
      <div modalActions>
        @if (toReplace()) {
          <button matButton="outlined" type="button" [disabled]="work.busy()" (click)="work(remplacer)">
            Remplacer
          </button>
        }
        <button matButton="filled" type="button" [disabled]="work.busy()" (click)="work(save)">OK</button>
      </div>
    </app-modal>
  `,
  imports: [ChoiceField, MatButton, ModalFrame],
})
export class EditHoraireDialog {
  readonly modal = inject<Modal<Evenement, { readonly remplacer?: number }>>(Modal);
  private readonly datacontext = inject(Datacontext);
  protected readonly evenement = this.modal.params;
  protected readonly codes = listesDe(this.datacontext).codes;
  protected readonly codeId = signal(this.evenement.horaire.horairecode_id);
  protected readonly work = working();
  protected readonly toReplace = computed(
    () =>
      !this.evenement.remplace_par &&
      laissePlace(this.datacontext.horairecode.getLocalById(this.codeId() ?? 0)),
  );
  protected readonly textes = [
    this.evenement.installation,
    this.evenement.groupe,
    this.evenement.allDay ? '' : plage(this.evenement.start, this.evenement.end),
    ...this.evenement.taches,
    this.evenement.remplace_par && `Remplacée par ${this.evenement.remplace_par}`,
    this.evenement.remplacement_de && `Remplacement ${de(this.evenement.remplacement_de)}`,
  ].filter(Boolean);

  /** Only the code changes: the shift keeps its hours. A refused code is taken back, and the dialog stays. */
  protected readonly save = async (remplacer = false): Promise<void> => {
    const { horaire } = this.evenement;
    const isSame = horaire.horairecode_id === this.codeId();
    const wasAway = horaire.horairecode?.type === absence;
    if (wasAway && !isSame) await this.datacontext.horaire.loadReplacements(horaire);
    horaire.horairecode_id = this.codeId();
    const changed = [horaire];
    if (wasAway && horaire.horairecode?.type !== absence)
      changed.push(...this.datacontext.horaire.dropReplacements(horaire.id!));
    if (isSame || (await this.datacontext.saveOrGiveUp(changed)))
      this.modal.close(remplacer ? { remplacer: horaire.id! } : {});
  };
  protected readonly remplacer = () => this.save(true);
}
