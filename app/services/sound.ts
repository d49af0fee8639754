import { currentDevice } from '#bridge/device';

/** Every sound of the application: the device's own signal, or a small chime where it has none. */
export function beep(): void {
  const device = currentDevice();
  if (device?.beep) device.beep();
  // Browsers keep silent until the user has touched the page.
  else new Audio('/assets/Sound/notification.mp3').play().catch(console.warn);
}
