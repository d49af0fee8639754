import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Avatar } from '#kit/avatar/avatar';
import { ColourPicker } from '#kit/colour/colourPicker';
import { PasswordForm } from '#kit/fields/passwordForm';
import * as write from '#kit/fields/write';
import { LongPress } from '#kit/gestures/longPress';
import { Icon } from '#kit/icons/icon';
import { Choices } from '../../common/choices.ts';
import { Common } from '../../common/common.ts';
import { activate } from '../../layout/activate.ts';
import { DesktopLink } from '../../services/desktopLink.ts';
import { Blessure } from '../../services/pads/blessure.ts';
import { SignaturePad, type SignedReport } from '../../services/pads/signaturePad.ts';
import { SignaturePoids } from '../../services/pads/signaturePoids.ts';
import { Silhouette } from '../../services/pads/silhouette.ts';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Grid, type GridPick } from '#kit/grid/grid';
import type { GridOptions } from '#kit/grid/column';
import { GridPages } from '#kit/grid/pages';
import { GridCell, GridDetail } from '#kit/grid/templates';
import { Dialogues } from './dialogues.ts';
import { Filtres } from './filtres.ts';
import { enfants, type Enfant } from './exemples.ts';

const statuts = [
  { value: 208, text: 'Actif' },
  { value: 209, text: 'Inactif' },
  { value: 220, text: 'Archivé' },
];

/** Every widget in all its states, so that the next developer finds what exists. */
@Component({
  selector: 'app-composants',
  templateUrl: './composants.html',
  styleUrl: './composants.scss',
  imports: [
    Avatar,
    CheckField,
    ChoiceField,
    ColourPicker,
    DesktopLink,
    Dialogues,
    Field,
    Filtres,
    Grid,
    GridCell,
    GridDetail,
    GridPages,
    Icon,
    LongPress,
    MatButton,
    PasswordForm,
    Silhouette,
  ],
})
export class Composants {
  protected readonly enfant = {
    prenom: 'Zoé' as string | null,
    nom: null as string | null,
    heures: 9.35 as number | null,
    salaire: 1234.5 as number | null,
    naissance: new Date(2021, 4, 6) as Date | null,
    arrivee: 'PT7H30M' as string | null,
    telephone: '5145551234' as string | null,
    nas: null as string | null,
    statut: 208 as number | null,
    groupe: null as string | null,
    note: null as string | null,
    remplacant: false as boolean | null,
    autorise: 1 as number | null,
  };
  protected readonly statuts = statuts;
  protected readonly write = write;
  protected readonly groupes = ['Poussins', 'Lapins'].map((nom) => ({ value: nom, text: nom }));
  protected readonly enfants = enfants(5000);
  protected readonly choix = signal<readonly Enfant[]>([]);
  protected readonly ouvert = signal<GridPick<Enfant> | undefined>(undefined);
  protected readonly ordre = signal(enfants(6));
  protected readonly saisie: GridOptions<Enfant> = {
    selectable: 'cell',
    batch: true,
    rowReorder: true,
    columns: [
      {
        field: 'personne.nomcomplet',
        title: 'Nom',
        heading: 'Enfant',
        editable: true,
        check: (nom) => (nom ? null : 'Le nom est obligatoire.'),
      },
      { field: 'naissance', title: 'Naissance', heading: 'Enfant', editable: true },
      { field: 'solde', title: 'Solde', heading: 'Compte', editable: true },
      { field: 'statut', title: 'Statut', heading: 'Compte', values: statuts, editable: true },
    ],
  };
  protected readonly groupes2: GridOptions<Enfant> = {
    group: 'groupe',
    groupText: (groupe, rows) =>
      `Groupe ${groupe} : ${rows.length} ${rows.length > 1 ? 'enfants' : 'enfant'}`,
    sort: { field: 'personne.nomcomplet' },
    toolbar: ['search'],
    columns: [
      { field: 'personne.nomcomplet', title: 'Nom' },
      { field: 'groupe', title: 'Groupe', hidden: 'grouped' },
    ],
  };
  /** The page of a list that the server gives page by page. */
  protected readonly page = signal(0);
  protected readonly mois: GridOptions<Enfant> = {
    selectable: 'cell',
    rowHeight: ({ allergie }) => (allergie ? 64 : 40),
    columns: [
      {
        field: 'personne.nomcomplet',
        title: 'Nom',
        fixed: true,
        width: 200,
        sortable: false,
        filterable: false,
      },
      ...Array.from({ length: 31 }, (_, i) => ({
        field: `jour${i + 1}`,
        title: String(i + 1),
        value: () => 'P',
        width: 48,
        sortable: false,
        filterable: false,
      })),
    ],
  };
  protected readonly peu = enfants(30);
  protected readonly grille: GridOptions<Enfant> = {
    toolbar: ['excel', 'pdf', 'search'],
    selectable: 'multiple',
    reorderable: true,
    sort: { field: 'personne.nomcomplet' },
    avatar: ({ personne }) => ({ initials: personne.initial, colour: personne.couleur }),
    columns: [
      { field: 'personne.nomcomplet', title: 'Nom', fixed: true, width: 240 },
      { field: 'naissance', title: 'Date naissance' },
      { field: 'groupe', title: 'Groupe', filterable: 'multiple' },
      {
        field: 'solde',
        title: 'Solde',
        format: (solde) => `${(solde as number).toFixed(2).replace('.', ',')} $`,
      },
      {
        field: 'statut',
        title: 'Statut',
        values: statuts,
      },
      { field: 'arrivee', title: 'Arrivée', kind: 'time', editable: true },
      { field: 'allergie', title: 'Allergie', media: '(min-width: 600px)' },
    ],
  };

  private readonly common = inject(Common);
  private readonly choices = inject(Choices);
  protected readonly rapport = signal<SignedReport>({
    signature: null,
    signature2: null,
    milieu_familial: { nom: 'Les petits pas' },
    personne: { nom: 'Roy', prenom: 'Anne' },
  });
  protected readonly signature = signal({ signature: null as string | null });
  protected readonly blessure = signal({ signature: null as string | null });
  protected readonly couleur = signal<string | null>('#FF7bd148');
  protected readonly presses = signal(0);
  protected readonly jour = signal<Date | null>(null);
  protected readonly icones = [
    'fa-child',
    'fa-user-clock',
    'fa-message-lines',
    'fa-bell-on',
    'fa-house-leave',
  ];

  constructor() {
    activate({ title: 'Composants', prime: false });
  }

  protected async signReport(): Promise<void> {
    const signature = { ...this.rapport() };
    const signed = await this.common.showUibModal(SignaturePad, { signature }, { forceFullscreen: true });
    if (signed) this.rapport.set(signature);
  }

  protected async sign(): Promise<void> {
    const signature = { ...this.signature() };
    const signed = await this.common.showUibModal(SignaturePoids, { signature }, { forceFullscreen: true });
    if (signed) this.signature.set(signature);
  }

  protected async draw(): Promise<void> {
    const signature = { ...this.blessure() };
    const drawn = await this.common.showUibModal(Blessure, { signature }, { forceFullscreen: true });
    if (drawn) this.blessure.set(signature);
  }

  protected async chooseColor(): Promise<void> {
    const color = await this.choices.selectColor(this.couleur());
    if (color !== undefined) this.couleur.set(color);
  }

  protected async chooseDate(): Promise<void> {
    this.jour.set((await this.choices.selectDate({ date: this.jour() })) ?? this.jour());
  }
}
