import { TestServer, startApplication } from './testing.ts';

afterEach(() => vi.unstubAllGlobals());

test('a page that a gateway sent in the place of the entity model harms no later start', async () => {
  const put = vi.fn();
  const match = async () => new Response('<html>En maintenance</html>');
  vi.stubGlobal('caches', { open: async () => ({ match, keys: async () => [], put }) });
  new TestServer().rows = { personne: [{ id: 'a', nom: 'Roy' }] };
  const datacontext = await startApplication();
  expect(await datacontext.personne.getAll()).toHaveLength(1);
  await vi.waitFor(() => expect(put).toHaveBeenCalled());
});
