/**
 * The clients of the back-end. Each has its own database, whose code opens the keys of its profiles:
 * by that code the applications recognise a coordinating office, and by the type a school service.
 */
export const clients = {
  cpe: { id: 1, code: 'C27K5D', type: '1' },
  ecole: { id: 2, code: 'E58S3G', type: '3' },
  bureau: { id: 3, code: 'M83T65', type: '2' },
} as const;

export type ClientName = keyof typeof clients;
export const clientNames = Object.keys(clients) as ClientName[];
