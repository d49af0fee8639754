import { bothTexts } from './conflicts.ts';

test.each([
  ['two notes', 'Allergie aux noix.', 'Dort avec son doudou.', 'Allergie aux noix.\nDort avec son doudou.'],
  [
    'what both have read',
    'Fièvre. Rappelée à 14 h.',
    'Fièvre. Bien dormi.',
    'Fièvre. Rappelée à 14 h.\nBien dormi.',
  ],
  [
    'a line on which its writer goes on',
    'Il dort bientôt\nDort\nFièvre à midi',
    'Dort, a mangé',
    'Il dort bientôt\nDort, a mangé\nFièvre à midi',
  ],
  [
    'formatted texts',
    '<div>Fièvre</div>',
    '<div>Fièvre</div><div>Toux</div>',
    '<div>Fièvre</div><div>Toux</div>',
  ],
])('both texts stay, and nothing stands twice: %s', (_, first, second, both) => {
  expect(bothTexts(first, second)).toBe(both);
});
