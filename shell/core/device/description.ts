import type { Device } from '#bridge/device';
import models from './models.json' with { type: 'json' };

const browsers = [
  ['Edge', /Edg(?:e|A|iOS)?\/(\d+)/],
  ['Opera', /OPR\/(\d+)/],
  ['Samsung Internet', /SamsungBrowser\/(\d+)/],
  ['Firefox', /(?:Firefox|FxiOS)\/(\d+)/],
  ['Chrome', /(?:Chrome|CriOS)\/(\d+)/],
  ['Safari', /Version\/(\d+)[\d.]* (?:Mobile\/\w+ )?Safari/],
] as const;

const systems = [
  ['Windows', /Windows NT ([\d.]+)/],
  ['Android', /Android ([\d.]+)/],
  ['iOS', /(?:iPhone|iPad|iPod).* OS ([\d_]+)/],
  ['Mac OS', /Mac OS X ([\d_.]+)/],
  ['Chromium OS', /CrOS \w+ ([\d.]+)/],
  ['Linux', /Linux()/],
] as const;

const hardware = [
  ['iPhone Apple', /iPhone()/],
  ['iPad Apple', /iPad()/],
  ['Macintosh Apple', /Macintosh()/],
] as const;

/** What the server tells users of the devices that are signed in. */
export function describeDevice(device: Device | undefined, userAgent: string): string {
  if (device) return `${device.platform} - ${getRealLifeDeviceModel(device.model)}`;
  const parts = [browsers, systems, hardware].flatMap((known) => {
    const [name, pattern] = known.find(([, pattern]) => pattern.test(userAgent)) ?? [];
    return name ? [name, pattern.exec(userAgent)![1].replaceAll('_', '.')] : [];
  });
  return ['Web -', ...parts.filter(Boolean)].join(' ');
}

/** The name by which people know the hardware; a model that is not listed stays as it is. */
const getRealLifeDeviceModel = (model: string): string =>
  (models as Readonly<Record<string, string>>)[model] ?? model;
