import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Database } from '../../../services/database.ts';
import { Security } from '../../../services/security.ts';
import { Demandes } from './demandes.ts';
import { Verifications } from './verifications.ts';

test('a device in another time zone is told so at each load, but never twice at a time', async () => {
  const read = Promise.withResolvers<void>();
  const show = vi.fn(() => read.promise);
  TestBed.configureTestingModule({
    providers: [
      Verifications,
      { provide: ConfirmDialog, useValue: { show } },
      { provide: Database, useValue: { isOnline: signal(true) } },
      { provide: Demandes, useValue: { ask: async () => false } },
      { provide: Security, useValue: { getInstallationId: () => 1 } },
    ],
  });
  const verifications = TestBed.inject(Verifications);
  await verifications.load();
  await verifications.load();
  expect(show).toHaveBeenCalledTimes(1);
  read.resolve();
  await new Promise((resolve) => setTimeout(resolve));
  await verifications.load();
  expect(show).toHaveBeenCalledTimes(2);
});
