import type { Entity } from '#domain/entities/index';

type Parameter = Pick<Entity<'parameter'>, 'name' | 'value'>;
type Option = Pick<Entity<'client_option'> | Entity<'personne_option'>, 'option_id' | 'value'>;

/** Options of the client: who needs a one-time code to sign in. */
export const CLIENT_OTP_ADMIN = 68;
export const CLIENT_OTP_EDUCATOR = 69;
export const CLIENT_OTP_CONTACT = 70;
/** Option of a person: her own choice of a one-time code. */
export const OTP_PERSON = 71;

/** Parameters of the whole application: whether these groups are offered one-time codes. */
export const OTP_ADMIN = 'OtpAdmin';
export const OTP_EDUCATOR = 'OtpEmploye';
export const OTP_CONTACT = 'OtpContact';

export const getFirstAppParameterByName = <P extends Parameter>(
  parameters: readonly P[],
  name: string,
): P | null => parameters.find((parameter) => parameter.name === name) ?? null;

export const getFirstOptionById = <O extends Option>(options: readonly O[], id: number): O | null =>
  options.find(({ option_id }) => option_id === id) ?? null;

export const getFirstOptionValueById = (
  options: readonly Option[],
  id: number,
  otherwise: string | null = null,
): string | null => getFirstOptionById(options, id)?.value ?? otherwise;
