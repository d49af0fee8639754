import { keepAffiliation } from './affiliation.ts';

test.each([
  ['https://a.example/assets/sub/?affiliationId=12', '12'],
  ['https://a.example/assets/sub/#!/?x=1&affiliationId=34', '34'],
  ['https://a.example/assets/sub/?affiliationId=5;domain=b', undefined],
  ['https://a.example/assets/sub/#!/presence', undefined],
])('%s names the partner %s', (address, id) => {
  document.cookie = 'affiliationId=; max-age=0; path=/';
  expect(keepAffiliation(address)).toBe(id !== undefined);
  expect(/affiliationId=(\d+)/.exec(document.cookie)?.[1]).toBe(id);
});
