import type { DatabaseSync } from 'node:sqlite';
import { refuse, Refusal } from '../errors.ts';
import { devicesOf } from './devices.ts';
import { fold } from './accounts.ts';

const table = `CREATE TABLE IF NOT EXISTS tries (email TEXT NOT NULL, who TEXT NOT NULL, count INTEGER NOT NULL,
  ends INTEGER NOT NULL, PRIMARY KEY (email, who))`;

/** How often somebody may try something with an address; without one, with all of them together. */
interface Limit {
  readonly email?: string;
  readonly who: string;
  readonly most: number;
  readonly minutes: number;
}

/**
 * Counts one more under each limit. False: one of them is used up, and those after it count nothing: what a caller tries
 * beyond her own limit uses up nobody else's.
 */
function count(common: DatabaseSync, limits: readonly Limit[]): boolean {
  common.exec(table);
  common.prepare('DELETE FROM tries WHERE ends <= ?').run(Date.now());
  const add = common.prepare(
    'INSERT INTO tries VALUES (?, ?, 1, ?) ON CONFLICT DO UPDATE SET count = count + 1 RETURNING count',
  );
  return limits.every(
    ({ email = '', who, most, minutes }) =>
      Number(add.get(email, who, Date.now() + minutes * 60_000)!['count']) <= most,
  );
}

function takeBack(common: DatabaseSync, limits: readonly Limit[]): void {
  const change = common.prepare('UPDATE tries SET count = count - 1 WHERE email = ? AND who = ?');
  for (const { email = '', who } of limits) change.run(email, who);
}

interface Guesser {
  readonly email: string;
  readonly ip: string;
  readonly device_id: string;
}

/**
 * To be called before a password or a code is checked, however many come at once. A stranger's guesses shut nobody out
 * of her own devices: those on which she has signed in before are counted apart.
 */
export function beginGuess(common: DatabaseSync, { email: typed, ip, device_id }: Guesser) {
  const email = fold(typed);
  const minutes = 15;
  const limits = devicesOf(common).isKnown(email, device_id)
    ? [{ email, who: `device ${device_id}`, most: 10, minutes }]
    : [
        { email, who: `caller ${ip}`, most: 10, minutes },
        { who: `caller ${ip}`, most: 100, minutes },
        { email, who: 'strangers', most: 30, minutes },
      ];
  if (!count(common, limits)) {
    tooMany("Ce compte est verrouillé après trop de tentatives. Réessayez dans un quart d'heure.");
  }
  return { wasRight: () => takeBack(common, limits) };
}

const turns = new Map<string, Promise<unknown>>();

/**
 * One password of an account after the other. What is right is taken back before the next one counts: a whole staff room
 * that signs in at once shuts nobody out.
 */
export async function inTurn<T>(typed: string, guess: () => Promise<T>): Promise<T> {
  const email = fold(typed);
  const turn = Promise.allSettled([turns.get(email)]).then(guess);
  turns.set(email, turn);
  try {
    return await turn;
  } finally {
    if (turns.get(email) === turn) turns.delete(email);
  }
}

/** Whoever has a new password starts anew, wherever she is. */
export function forgetGuesses(common: DatabaseSync, email: string): void {
  common.exec(table);
  common.prepare("DELETE FROM tries WHERE email = ? AND who NOT IN ('letters', 'sms')").run(email);
}

/**
 * Strangers fill nobody's mailbox or telephone. Letters for new devices count apart: only who knows the password asks for
 * one, and nobody else can use them up.
 */
export function countMessage(
  common: DatabaseSync,
  kind: 'letters' | 'device letters' | 'sms',
  email: string,
): void {
  if (count(common, [{ email: fold(email), who: kind, most: 5, minutes: 60 }])) return;
  tooMany(
    'Plusieurs messages viennent de partir pour ce compte. Regardez aussi dans les indésirables, ou réessayez dans une heure.',
  );
}

/** Nobody's mailbox is filled from here either, and nobody writes to a whole list of strangers. */
export function countInvitation(common: DatabaseSync, sender: string, email: string): void {
  const limits = [
    { who: `invitations ${sender}`, most: 60, minutes: 60 },
    { email: fold(email), who: 'invitations', most: 5, minutes: 60 },
  ];
  if (!count(common, limits)) refuse('Plusieurs invitations viennent de partir. Réessayez dans une heure.');
}

/**
 * An answer tells whether an address has an account: nobody goes through a list of them. On a parents' evening, though, a
 * hundred accounts are made from one Wi-Fi, and some letters are asked for twice.
 */
export function countQuestion(common: DatabaseSync, ip: string): void {
  if (count(common, [{ who: `questions ${ip}`, most: 500, minutes: 60 }])) return;
  tooMany("Trop de demandes viennent d'ici. Réessayez dans une heure.");
}

/** In the words of a refused sign-in, and of a refused registration. */
function tooMany(text: string): never {
  const error = 'email_blocked';
  throw new Refusal(400, error, { error, error_description: text, ModelState: { username: [text] } });
}
