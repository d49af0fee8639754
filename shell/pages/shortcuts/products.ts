import type { Links } from '../../core/config.ts';

/** The maker's other applications, as the sign-in page and the side menu offer them. */
export interface Product {
  readonly link: keyof Links;
  readonly name: string;
  readonly icon: string;
  readonly colour: string;
  /** The edition that lists it; both when missing. */
  readonly edition?: 'school' | 'daycare';
}

const products: readonly Product[] = [
  { link: 'ribambo', name: 'À Ribambo', icon: 'fa-book-open-reader', colour: '#c2410c', edition: 'daycare' },
  { link: 'ecole', name: 'Tolvanex École', icon: 'fa-school', colour: '#3d4f9f', edition: 'school' },
  { link: 'rh', name: 'Tolvanex RH', icon: 'fa-users', colour: '#0b6b6e', edition: 'daycare' },
  { link: 'zentrik', name: 'Zentrik', icon: 'fa-tower-broadcast', colour: '#7c3a8a' },
];

export const productsOf = (isSchool: boolean): readonly Product[] =>
  products.filter(({ edition }) => !edition || (edition === 'school') === isSchool);
