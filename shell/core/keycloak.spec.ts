import { routeOf } from './keycloak.ts';

const addresses = { kcUrlScheme: 'tolvanex-auth://', deepLinkUrl: 'https://app.tolvanex.example/' };

test.each([
  ["the partner's answer", 'tolvanex-auth://loading?code=1&state=2', '/loading?code=1&state=2'],
  ['a link to a page', 'https://app.tolvanex.example/menu/sub', '/menu/sub'],
  ['a link to the application', 'https://app.tolvanex.example/', undefined],
])('%s opens its page', (_, url, expected) => expect(routeOf(url, addresses)).toBe(expected));
