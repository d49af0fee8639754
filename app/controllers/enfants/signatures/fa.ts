import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { etat, typeDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { anneeScolaire, anneesScolaires, rentree } from '#domain/rules/anneeScolaire';
import { ChoiceField } from '#kit/fields/choice';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { houseTime } from '#kit/timing/house';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { activate } from '../../../layout/activate.ts';
import { DocumentSignatureModal } from '../documents/documentSignatureModal.ts';
import { DocumentSignatureService, type Periode } from '../service/documentSignatureService.ts';
import { IncidentEditor } from '../service/incidentEditor.ts';
import { DocumentSettingsModal } from './documentSettingsModal.ts';
import { EditFaDates } from './editFaDates.ts';
import { type Choisi, TableauSignatures } from './tableauSignatures.ts';
import { listeDe, resumesPeriodes, resumesTypes } from './tableaux.ts';

const medicaux: readonly (number | null)[] = [typeDocument.acetaminophene, typeDocument.medicament];

interface Donnees {
  readonly periodes: readonly Periode[];
  readonly periodesIncident: readonly Periode[];
  readonly activations: readonly Entity<'enfant_document_type_defaut'>[];
}

/** How many documents of a school year the parents have signed, and the way to each list. */
@Component({
  selector: 'app-fa',
  templateUrl: './fa.html',
  styleUrl: './fa.scss',
  imports: [ChoiceField, Icon, MatButton, TableauSignatures, Tools],
})
export class Fa {
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly incidentEditor = inject(IncidentEditor);
  private readonly service = inject(DocumentSignatureService);

  private readonly years = anneesScolaires(houseTime());
  protected readonly annee = signal(this.years[0]!);
  protected readonly statuts = [
    { value: etat.actif, text: 'Actif' },
    { value: etat.archive, text: 'Archivé' },
  ];
  protected readonly statut = signal<number>(etat.actif);
  protected readonly donnees = signal<Donnees | null>(null);
  protected readonly canEditFiche = this.service.cachedData.canEditFiche;

  protected readonly tableaux = computed(() => {
    const { service } = this;
    const donnees = this.donnees();
    if (!donnees) return null;
    const ofTypes = (isMedical: boolean) =>
      resumesTypes(
        donnees.activations.filter(
          ({ enfant_document_type_id: type }) => medicaux.includes(type) === isMedical,
        ),
        this.annee(),
        (type) => service.getSummaryDocInCache(type),
      );
    return {
      documents: donnees.activations.length ? ofTypes(false) : null,
      medicaux: ofTypes(true),
      fiches: service.getDocumentTypeDefautSync(typeDocument.assiduite)
        ? resumesPeriodes(typeDocument.assiduite, donnees.periodes, this.annee(), (debut) =>
            service.getSummaryFicheInCache(debut),
          )
        : null,
      incidents: service.getDocumentTypeDefautSync(typeDocument.incident)
        ? resumesPeriodes(typeDocument.incident, donnees.periodesIncident, this.annee(), (debut) =>
            service.getSummaryIncidentInCache(debut),
          )
        : null,
    };
  });

  private readonly activation = activate({
    title: 'Signatures',
    autosave: true,
    load: () => this.loadData(),
  });

  protected async selectYearDialog(): Promise<void> {
    const annee = await this.choices.selectItem('Année', this.years);
    if (annee) await this.show(annee, untracked(this.statut));
  }

  protected filterStatus(statut: number | null): Promise<void> {
    return this.show(untracked(this.annee), statut ?? etat.actif);
  }

  protected async gotoDocType({ resume, field }: Choisi): Promise<void> {
    const [derniere] = untracked(this.donnees)!.periodes;
    const demande = listeDe(resume, field, untracked(this.statut), derniere);
    await this.common.showUibModal(DocumentSignatureModal, demande, {
      forceFullscreen: true,
      windowClass: 'document-signature-modal',
    });
    await this.activation.reload();
  }

  protected async settings(): Promise<void> {
    await this.common.showUibModal(DocumentSettingsModal, undefined, { forceFullscreen: true });
    await this.activation.reload();
  }

  protected async editDates(): Promise<void> {
    const [derniere] = untracked(this.donnees)!.periodes;
    const params = { annee: untracked(this.annee), derniere };
    const debut = await this.common.showUibModal(EditFaDates, params);
    if (!debut) return;
    // It follows the last one, whatever year is shown.
    this.annee.set(anneeScolaire(rentree(debut).getFullYear()));
    await this.activation.reload();
  }

  protected async addIncident(): Promise<void> {
    const { dateDebut: min, dateFin: max } = untracked(this.annee);
    if (await this.incidentEditor.add(undefined, { min, max })) await this.activation.reload();
  }

  private etendue() {
    const { dateDebut, dateFin } = untracked(this.annee);
    return { dateDebut, dateFin, statut: untracked(this.statut) };
  }

  /** The counts of another year or status. When they can't be had, the screen goes back to those that it has. */
  private async show(annee: (typeof this.years)[number], statut: number): Promise<void> {
    const before = [untracked(this.annee), untracked(this.statut)] as const;
    this.annee.set(annee);
    this.statut.set(statut);
    try {
      await this.service.getSummary(this.etendue());
    } catch (error) {
      this.annee.set(before[0]);
      this.statut.set(before[1]);
      await this.service.tell("Les signatures n'ont pas pu être chargées", error);
    }
  }

  private async loadData(): Promise<void> {
    const { service } = this;
    const [periodes, periodesIncident, activations] = await Promise.all([
      service.getFaDates(this.etendue()),
      service.getIncidentDates(this.etendue()),
      service.getAllDocumentType(),
      service.getSummary(this.etendue()),
      service.getResponsable(),
      service.canEditFiche(),
      service.canEditIncident(),
      service.getBureauCoord(),
    ]);
    this.donnees.set({ periodes, periodesIncident, activations });
    const byPeriod = [typeDocument.assiduite, typeDocument.incident];
    if (activations.length || byPeriod.some((type) => service.getDocumentTypeDefautSync(type))) return;
    void this.confirmDialog.show({
      message:
        "Aucune signature de document n'est activée. Touchez « Paramètres » en haut de cette page pour activer les signatures pour un ou plusieurs documents.",
      okLabel: 'OK',
    });
  }
}
