import { getUrlGoogleMaps } from './maps.ts';

test.each([
  ['1200 rue Ontario Est', 'H2L 1R3', '1200 rue Ontario E., Montréal, H2L 1R3'],
  ['45 boul. René-Lévesque Ouest #3', null, '45 boul. René-Lévesque O. #3, Montréal, QC'],
  ["8 rue de l'Estrie & Forestier", null, "8 rue de l'Estrie & Forestier, Montréal, QC"],
])('%s on the map', (adresse, code_postal, expected) => {
  const { pathname } = new URL(getUrlGoogleMaps({ adresse, ville: 'Montréal', code_postal }));
  expect(decodeURIComponent(pathname)).toBe(`/maps/place/${expected}`);
});
