import { inject, provideAppInitializer } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { TranslateLoader, TranslateService, provideTranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { App } from './core/app.ts';
import { AppConfig, initializeInnerEnvironment, readEnvironment } from './core/config.ts';
import { simulatedDevice, simulatedKind } from './core/device/simulatedDevice.ts';
import { MultiTranslateLoader } from './core/i18n.ts';
import { routes } from './core/routes.ts';

async function start(): Promise<void> {
  const environment = await readEnvironment();
  const kind = environment.simulatedDevice ? simulatedKind() : undefined;
  if (kind) window.device = simulatedDevice(kind);
  initializeInnerEnvironment(environment);
  await bootstrapApplication(App, {
    providers: [
      provideRouter(routes),
      { provide: AppConfig, useValue: new AppConfig(environment) },
      provideTranslateService({
        loader: { provide: TranslateLoader, useValue: new MultiTranslateLoader(environment.version) },
      }),
      provideAppInitializer(() =>
        firstValueFrom(inject(TranslateService).use(environment.isSchool ? 'fr_school' : 'fr')),
      ),
    ],
  });
}

start().catch((error: unknown) => console.error(error));
