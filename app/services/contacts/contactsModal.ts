import { Component, computed, inject, linkedSignal, resource, signal, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { media } from '#kit/media/media';
import { Choices } from '../../common/choices.ts';
import { config } from '../../common/config.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import { isEmailValid } from '../../common/texts.ts';
import { EmailService } from '../emailService.ts';
import { ContactList } from './contactList.ts';
import {
  type Child,
  type ChosenBefore,
  type Chosen,
  type Contact,
  type Place,
  type Row,
  available,
  choose,
  chooseAll,
  chosenBefore,
  chosenRows,
  placesOf,
  result,
  sections,
  statuts,
  statutsChildren,
  typedContact,
  unchoose,
} from './recipients.ts';

interface Params {
  readonly recipients?: readonly ChosenBefore[];
}

interface Arrow {
  readonly label: string;
  readonly icon: string;
  readonly adds?: boolean;
  readonly all?: boolean;
}

/** The buttons between the two lists. */
const arrows: readonly Arrow[] = [
  { label: 'Choisir', icon: 'fa-angle-right', adds: true },
  { label: 'Retirer', icon: 'fa-angle-left' },
  { label: 'Choisir toute la liste', icon: 'fa-angles-right', adds: true, all: true },
  { label: 'Retirer toute la liste', icon: 'fa-angles-left', all: true },
];

/**
 * Who gets an e-mail, or belongs to a group of contacts:
 * `common.showUibModal(ContactsModal, { recipients }, { forceFullscreen: true })` gives the new list, or undefined.
 */
@Component({
  selector: 'app-contacts-modal',
  templateUrl: './contactsModal.html',
  styleUrl: './contactsModal.scss',
  imports: [ChoiceField, ContactList, Dots, Icon, MatButton, MatIconButton, ModalFrame],
})
export class ContactsModal {
  readonly modal = inject<Modal<Params, readonly Contact[]>>(Modal);
  private readonly choices = inject(Choices);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly emailService = inject(EmailService);

  protected readonly loading = resource({ loader: () => this.emailService.getAvailableRecipients() });
  protected readonly recipients = computed(() =>
    this.loading.hasValue() ? this.loading.value() : undefined,
  );
  protected readonly places = computed(() => placesOf(this.recipients()!, config.isSchool));
  protected readonly place = linkedSignal<Place>(() => this.places()[0]!);
  protected readonly placeChoices = computed(() =>
    this.places().map((place) => ({ value: place, text: '\u2003'.repeat(levelOf(place)) + place.text })),
  );
  /** The tree is open where the user is. */
  protected readonly openPlaces = computed(() =>
    this.places().filter(
      ({ section, sub, subSub }) =>
        (sub === undefined || section === this.place().section) &&
        (subSub === undefined || sub === this.place().sub),
    ),
  );
  protected readonly levelOf = levelOf;

  private readonly statut = signal(statuts[0]!);
  private readonly statutChild = signal(statutsChildren[1]!);
  /** The status that counts in this section. */
  protected readonly currentStatut = computed(() => {
    const { section } = this.place();
    if (section === sections.employe) return this.statut();
    return section === sections.child ? this.statutChild() : undefined;
  });

  private readonly chosen = linkedSignal<Chosen>(() =>
    chosenBefore(this.recipients()!, this.modal.params.recipients ?? []),
  );
  protected readonly available = computed(() => {
    const wanted = { employe: this.statut().id, child: this.statutChild().id };
    return available(this.recipients()!, this.place(), wanted, this.chosen());
  });
  protected readonly chosenRows = computed(() => chosenRows(this.recipients()!, this.chosen()));
  private readonly free = viewChild<ContactList>('free');
  protected readonly isWide = media('(min-width: 992px)');

  protected readonly arrows = arrows;

  protected move({ adds, all }: Arrow, list: ContactList): void {
    const rows = all ? list.found() : list.current();
    if (adds) this.add(rows, all);
    else this.chosen.update((chosen) => unchoose(this.recipients()!, chosen, rows));
  }

  private add(rows: readonly Row[], all = false): void {
    // Ticking them all means the whole list, too. Who stands there alone is meant herself.
    const isWhole = all || (rows.length > 1 && rows.length === this.free()!.found().length);
    this.chosen.update((chosen) => (isWhole ? chooseAll : choose)(this.recipients()!, chosen, rows));
  }

  protected async go(place: Place | null): Promise<void> {
    await this.takeTicked();
    if (place) this.place.set(place);
  }

  protected async chooseStatut(): Promise<void> {
    await this.takeTicked();
    const isOfChildren = this.place().section === sections.child;
    const item = await this.choices.selectItem('Statut', isOfChildren ? statutsChildren : statuts);
    if (item) (isOfChildren ? this.statutChild : this.statut).set(item);
  }

  /** One by one: a parent who is chosen here stays free under the other children. */
  protected async chooseParents({ parents }: Child): Promise<void> {
    const items = parents.map((parent) => ({
      id: parent.id,
      description: parent.name,
      selected: this.chosen().has(parent),
    }));
    const ticked = await this.choices.selectMultipleItems('Parents', 'Nom', items);
    if (!ticked) return;
    const ids = new Set(ticked.map(({ id }) => id));
    const others = [...this.chosen()].filter((one) => !parents.includes(one));
    this.chosen.set(new Set([...others, ...parents.filter(({ id }) => ids.has(id))]));
  }

  protected async addManualContact(): Promise<void> {
    const text = await this.confirmDialog.prompt({
      message: "Saisir l'adresse courriel du destinataire",
    });
    if (!text) return;
    const contact = typedContact(text.toLowerCase());
    const isKnown = [...this.chosen()].some(({ id, email }) => id === contact.id && email === contact.email);
    if (text.length > 60) {
      void this.confirmDialog.show('Le courriel ne doit pas avoir plus de 60 caractères.');
    } else if (!isEmailValid(text)) {
      void this.confirmDialog.show(`Format de courriel invalide (${text}).`);
    } else if (isKnown) {
      void this.confirmDialog.show('Contact manuel existant avec le même courriel.');
    } else {
      this.chosen.update((chosen) => new Set([...chosen, contact]));
    }
  }

  protected async save(): Promise<void> {
    await this.takeTicked();
    this.modal.close(result(this.recipients()!, this.chosen()));
  }

  /** A tick alone chooses nobody: whoever forgets the arrow would write to fewer people than she believes. */
  private async takeTicked(): Promise<void> {
    const rows = this.free()?.ticked() ?? [];
    if (!rows.length) return;
    const answer = await this.confirmDialog.show({
      message:
        rows.length > 1
          ? `Vous avez coché ${rows.length} contacts sans les ajouter aux contacts choisis. Les ajouter?`
          : `Vous avez coché ${rows[0]!.name} sans l'ajouter aux contacts choisis. L'ajouter?`,
      okLabel: 'Ajouter',
      cancelLabel: 'Ne pas ajouter',
    });
    if (answer === 'ok') this.add(rows);
  }
}

function levelOf({ sub, subSub }: Place): number {
  return subSub !== undefined ? 2 : sub !== undefined ? 1 : 0;
}
