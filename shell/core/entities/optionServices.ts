import { Injectable, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { StorageService } from '../storage.ts';
import {
  CLIENT_OTP_ADMIN,
  CLIENT_OTP_CONTACT,
  CLIENT_OTP_EDUCATOR,
  OTP_ADMIN,
  OTP_CONTACT,
  OTP_EDUCATOR,
  OTP_PERSON,
  getFirstAppParameterByName,
  getFirstOptionById,
} from './options.ts';
import { ZivEntityManagerProvider } from './providers.ts';
import { UnitOfWork } from './unitOfWork.ts';

const groups = {
  admin: { parameter: OTP_ADMIN, option: CLIENT_OTP_ADMIN },
  educator: { parameter: OTP_EDUCATOR, option: CLIENT_OTP_EDUCATOR },
  contact: { parameter: OTP_CONTACT, option: CLIENT_OTP_CONTACT },
} as const;
type Group = keyof typeof groups;

/** What is asked of a group of users when they sign in. */
export interface CodePolicy {
  readonly group: Group;
  /** The application requires a code: the client has no choice. */
  readonly mandatory: boolean;
  /** The client requires one. */
  readonly required: boolean;
}

/** The client's own choices; here, whose sign-in needs a code. */
@Injectable({ providedIn: 'root' })
export class ClientOptionService {
  private readonly storage = inject(StorageService);
  private readonly unit = new UnitOfWork(inject(ZivEntityManagerProvider));
  private readonly options = this.unit.createRepository('client_option');
  private readonly parameters = this.unit.createRepository('parameter');

  /** Of the groups to which the application offers codes. */
  async codePolicies(): Promise<CodePolicy[]> {
    const [options, parameters] = await Promise.all([this.options.all(), this.parameters.all()]);
    return (Object.keys(groups) as Group[]).flatMap((group) => {
      const { parameter, option } = groups[group];
      const offered = getFirstAppParameterByName(parameters, parameter)?.value ?? 'none';
      if (offered === 'none') return [];
      const required = getFirstOptionById(options, option)?.value === 'true';
      return [{ group, mandatory: offered === 'mandatory', required }];
    });
  }

  /** False when it could not be saved; then everything is as before. */
  async requireCode(group: Group, required: boolean): Promise<boolean> {
    const option_id = groups[group].option;
    const value = String(required);
    const option = getFirstOptionById(this.options.allInCache(), option_id);
    if (option) option.value = value;
    else if (required) this.options.create({ client_id: Number(this.storage.client_id()), option_id, value });
    const isSaved = await this.unit.commitInProcess();
    if (!isSaved) this.unit.rollback();
    return isSaved;
  }
}

/** A person's own choices; here, whether she wants to be asked for a code. */
@Injectable({ providedIn: 'root' })
export class PersonOptionService {
  private readonly storage = inject(StorageService);
  private readonly unit = new UnitOfWork(inject(ZivEntityManagerProvider));
  private readonly options = this.unit.createRepository('personne_option');

  async wantsCode(): Promise<boolean> {
    const options = await this.options.where({ personne_id: this.storage.person_id() });
    return getFirstOptionById(options, OTP_PERSON)?.value === 'true';
  }

  /** False when it could not be saved; then everything is as before. */
  async setWantsCode(wanted: boolean): Promise<boolean> {
    const personne_id = this.storage.person_id();
    const own = this.options.whereInCache({ personne_id });
    const option: Entity<'personne_option'> =
      getFirstOptionById(own, OTP_PERSON) ?? this.options.create({ personne_id, option_id: OTP_PERSON });
    option.value = String(wanted);
    const isSaved = await this.unit.commitInProcess();
    if (!isSaved) this.unit.rollback();
    return isSaved;
  }
}
