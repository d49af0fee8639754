import { join } from 'node:path';

export interface Settings {
  /** 0 takes any free port; the hubs listen on the next one. */
  readonly port: number;
  /** The database file, or `:memory:` to keep nothing. */
  readonly data: string;
  /** Password of the demonstration accounts. */
  readonly demoPassword: string;
  readonly demoSize: 'small' | 'large';
  /** Where people reach this back-end, as letters name it; by default this computer's own address. */
  readonly address?: string;
}

export function settingsFrom(env: NodeJS.ProcessEnv): Settings {
  const port = Number(env['PORT'] || 4200);
  const demoSize = env['DEMO_SIZE'] || 'small';
  if (!Number.isInteger(port) || port < 0 || port > 65534) throw new Error(`PORT: ${env['PORT']} is no port`);
  if (demoSize !== 'small' && demoSize !== 'large') throw new Error('DEMO_SIZE: small or large');
  return {
    port,
    data: env['DATA'] || join(import.meta.dirname, '..', 'data', 'tolvanex.sqlite'),
    demoPassword: env['DEMO_PASSWORD'] || 'demo',
    demoSize,
    address: env['ADDRESS'] || undefined,
  };
}
