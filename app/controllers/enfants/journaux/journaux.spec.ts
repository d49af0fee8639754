import { TestBed } from '@angular/core/testing';
import { isoDay } from '#domain/rules/cycle';
import { today } from '#kit/timing/house';
import { Security } from '../../../services/security.ts';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { Journaux } from './journaux.ts';

afterEach(() => vi.unstubAllGlobals());

test('a provider finds the children who are with her today', async () => {
  const enfants = ['Léa', 'Noé', 'Zoé'].map((prenom) => ({ id: prenom, prenom, personne_type_id: -1 }));
  // Her file is closed already, and her parents still read how her last day was.
  Object.assign(enfants[0]!, { statut: 220, date_depart: `${isoDay(today())}T00:00:00` });
  new TestServer().rows = {
    personne: enfants,
    milieu_familial: [{ id: 'sienne', nom: 'Les Lutins', statut: 208 }],
    C_current_contrat_detail_service: [
      { id: 1, personne_id: 'Léa', mf_id: 'sienne' },
      { id: 2, personne_id: 'Noé', mf_id: 'autre' },
    ],
    presence_lieu: [{ id: 3, personne_id: 'Zoé', mf_id: 'autre', debut: new Date().toISOString() }],
  };
  const datacontext = await startApplication();
  vi.spyOn(datacontext, 'prime').mockResolvedValue(undefined);
  vi.spyOn(datacontext.personne, 'filtrerPersonneInstallation').mockReturnValue(true);
  vi.spyOn(TestBed.inject(Security), 'isProvider').mockReturnValue(true);
  const page = TestBed.createComponent(Journaux).nativeElement as HTMLElement;
  await vi.waitFor(() => {
    expect(page.textContent).toContain('Léa');
    expect(page.textContent).not.toMatch(/Noé|Zoé/);
  });
});
