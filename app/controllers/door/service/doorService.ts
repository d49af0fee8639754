import { Injectable, inject } from '@angular/core';
import { writeDate, writeTime } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { config } from '../../../common/config.ts';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';

/** In the order of the week. */
export const days = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi', 'Samedi', 'Dimanche'] as const;
type Flag = `is${(typeof days)[number]}` | 'isDefautEmploye' | 'isDefautParent';

/** The hours of some weekdays at which the badges that carry the model open a door. */
export interface AccessModel extends Readonly<Record<Flag, boolean>> {
  /** 0: not stored yet. */
  readonly horaireInstallationId: number;
  readonly description: string;
  /** "HH:mm" */
  readonly debut: string | null;
  readonly fin: string | null;
}

interface DoorKey {
  readonly tableauId: number;
  readonly installationId: number;
}

export interface DoorWithModels extends DoorKey {
  readonly nomInstallation: string;
  readonly porte: string;
  readonly access: readonly AccessModel[];
}

/** What a user chooses a door from. */
export interface DoorChoice {
  readonly id: number;
  readonly description: string;
}

export interface FoundPerson {
  readonly id: string;
  readonly lastName: string;
  readonly firstName: string;
  /** 2 an employee, 0 a badge alone, else a parent. */
  readonly personneTypeId: number;
  readonly puceId: number | null;
}

/** Days from their midnight; -1 stands for every door and every installation. */
export interface AccessPeriod {
  readonly doorId: number;
  readonly startDate: Date;
  readonly endDate: Date;
  readonly installationId: number;
}

export interface AccessRecord {
  readonly id: number;
  readonly date: string;
  readonly installationNom: string;
  readonly doorDescription: string;
  readonly personneNom: string;
  readonly codePuce: string;
  readonly action: string;
}

/** The doors that badges open, and who went through them. */
@Injectable({ providedIn: 'root' })
export class DoorService {
  private readonly conflicts = inject(Conflicts);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** As the server has them now, each named with its installation where that is one of the user's. */
  async getAll(): Promise<DoorChoice[]> {
    const doors = await this.datacontext.tableau.getAllByType(2);
    const installations = this.security.getInstallations();
    return doors.map(({ id, description, installation_id }) => {
      const installation = installations.find((one) => one.id === installation_id);
      const names = [installation?.nom, description].filter(Boolean);
      return { id: id!, description: names.join(' - ') };
    });
  }

  async getAllDoorAccessModel(): Promise<readonly DoorWithModels[]> {
    const doors = await this.get<readonly DoorWithModels[]>('getAccessModels');
    const timeOf = (moment: string | null) => moment && writeTime(new Date(moment));
    return doors.map((door) => ({
      ...door,
      access: door.access.map((model) => ({
        ...model,
        debut: timeOf(model.debut),
        fin: timeOf(model.fin),
      })),
    }));
  }

  async addDoorAccessModel({ tableauId, installationId }: DoorKey, model: AccessModel): Promise<void> {
    const data = { tableauId, installationId, access: [withTimes(model)] };
    // A second request would make a second model.
    await this.post('addDoorAccessModel', data, { once: true, timeout: config.defaultTimeout });
  }

  /** The model stays at its door. `former`: as its writer found it. False: she goes back to it. */
  updateDoorAccessModel(model: AccessModel, former: AccessModel): Promise<boolean> {
    const send = (data: AccessModel) => this.post('updateDoorAccessModel', withTimes(data));
    return this.conflicts.sent(model, former, send, { description: String, debut: String, fin: String });
  }

  /** `used`: somebody's badge carries it, so that it stays. */
  validateDeleteDoorAccessModel(HoraireInstallationId: number): Promise<'ok' | 'used' | 'denied'> {
    return this.post('validateDeleteDoorAccessModel', { HoraireInstallationId });
  }

  /** Without a person, those of everybody. */
  getAccessHistory(period: AccessPeriod, person: FoundPerson | null): Promise<readonly AccessRecord[]> {
    return this.post('getAccessHistory', {
      personneId: person?.id ?? null,
      personneNom: person?.lastName ?? null,
      personnePrenom: person?.firstName ?? null,
      puceId: person?.puceId ?? null,
      personneType: person?.personneTypeId ?? null,
      ...period,
    });
  }

  /** The doors of a period. */
  getDoors(period: Omit<AccessPeriod, 'doorId'>): Promise<readonly DoorChoice[]> {
    return this.post('getDoors', period);
  }

  /** The persons who went through: by name, first name or badge number. */
  advSearch(text: string, period: AccessPeriod): Promise<readonly FoundPerson[]> {
    return this.post('advSearch', { text, ...period });
  }

  GetDoorAccess(period: AccessPeriod): Promise<unknown> {
    return this.post('GetDoorAccess', period);
  }

  /** Whether the client can have doors at all; 0 also when nobody answers. */
  isAvailable(): Promise<number> {
    return this.get<number>('isAvailable').catch(() => 0);
  }

  isActive(): Promise<boolean> {
    return this.get<boolean>('isActive').catch(() => false);
  }

  private async get<T>(path: string): Promise<T> {
    return (await this.networkManager.http<T>({ url: `${config.getApiUrl}doorAccess/${path}` })).data;
  }

  private async post<T>(path: string, data: object, options: object = {}): Promise<T> {
    const url = `${config.getApiUrl}doorAccess/${path}`;
    return (await this.networkManager.http<T>({ method: 'POST', url, data, ...options })).data;
  }
}

/** Times of day travel with today's date, which means nothing. */
function withTimes(model: AccessModel) {
  const day = writeDate(today());
  const timeOf = (time: string | null) => time && `${day} ${time}`;
  const { horaireInstallationId, description, debut, fin, ...flags } = model;
  return { horaireInstallationId, description, debut: timeOf(debut), fin: timeOf(fin), ...flags };
}
