import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { App } from './core/app.ts';
import { AppConfig, initializeInnerEnvironment, readEnvironment } from './core/config.ts';
import { simulatedDevice, simulatedKind } from './core/device/simulatedDevice.ts';
import { routes } from './core/routes.ts';

async function start(): Promise<void> {
  const environment = await readEnvironment();
  const kind = environment.simulatedDevice ? simulatedKind() : undefined;
  if (kind) window.device = simulatedDevice(kind);
  initializeInnerEnvironment(environment);
  await bootstrapApplication(App, {
    providers: [provideRouter(routes), { provide: AppConfig, useValue: new AppConfig(environment) }],
  });
}

start().catch((error: unknown) => console.error(error));
