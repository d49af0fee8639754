/** Latin letters that Unicode does not take apart into a plain letter and a sign. */
const strokes = new Map(
  Object.entries({
    a: 'Ⱥɐᴀẚⱥ',
    b: 'ƀƁƂƃɃɓʙᴃᵬ',
    c: 'ƇƈȻȼɕᴄ',
    d: 'ĐđƊƋƌȡɖɗᴅᵭð',
    e: 'ƎƏƐǝɆɇɘəɛɜɝᴇᴈ',
    f: 'Ƒƒᵮ',
    g: 'ƓǤǥɠɡɢʛᵷ',
    h: 'ĦħɥɦʜʮʯⱧⱨ',
    i: 'ıƗɨɪᴉ',
    j: 'ȷɈɉɟʄʝᴊ',
    k: 'ƘƙʞᴋⱩⱪ',
    l: 'ĿŀŁłƚȴȽɫɬɭʟᴌⱠⱡⱢ',
    m: 'Ɯɯɰɱᴍᴟᵯ',
    n: 'ƝƞȠȵɲɳɴᴎᵰ',
    o: 'ØøƆƟɔᴏᴑᴒᴓ',
    p: 'ƤƥᴘᵱᵽⱣ',
    q: 'ɋʠ',
    r: 'ɌɍɹɺɻɼɽɾɿʀᴙᴚᵲᵳⱤ',
    s: 'ßȿʂᵴ',
    t: 'ÞþŦŧƫƬƭƮȶȾʇʈᴛᵵⱦ',
    u: 'ᴜᴝ',
    v: 'ƲɅʋʌᴠ',
    w: 'ʍᴡ',
    y: 'ƳƴɎɏʎʏỾỿ',
    z: 'ƵƶƺȤȥɀʐʑʒᴢᵶⱫⱬ',
  }).flatMap(([plain, letters]) => [...letters].map((letter) => [letter, plain] as const)),
);

/** Letters with accents and the like become plain lower-case letters; everything else stays. */
export const accentFold = (text: string | null | undefined): string =>
  (text ?? '').normalize('NFC').replace(/(?![a-z])\p{Script=Latin}/giu, (letter) => {
    const [base, sign] = letter.normalize('NFD');
    const plain = strokes.get(letter);
    if (plain) return plain;
    if (!sign) return letter;
    return { Æ: 'a', æ: 'a', Ʒ: 'z' }[base] ?? strokes.get(base) ?? base.toLowerCase();
  });

/** For texts that people search: case does not count. */
export const textContains = (text: string | null | undefined, search: string): boolean =>
  !!text && text.toLowerCase().includes(search.toLowerCase());

/** What an address looks like that mail can be sent to. */
const email =
  /^(?:[^\s<>()[\]\\.,;:@"]+(?:\.[^\s<>()[\]\\.,;:@"]+)*|"[^"]+")@(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})$/;
export const isEmailValid = (address: string | null | undefined): boolean =>
  !!address && email.test(address.toLowerCase());

export const isNumber = (value: unknown): boolean => /^-?\d+$/.test(String(value));

/** `-65` gives "-1h05". */
export function minutesToHours(minutes: number): string {
  const length = Math.abs(minutes);
  return `${minutes < 0 ? '-' : ''}${Math.floor(length / 60)}h${String(length % 60).padStart(2, '0')}`;
}

/** Seniority in whole years and the remaining hours: "2 ans, 6h". */
export function anciennete(
  hours: number | null | undefined,
  hoursPerYear: number | null | undefined,
): string {
  if (!hours || !hoursPerYear) return '';
  const years = Math.floor(hours / hoursPerYear);
  return `${years} an${years > 1 ? 's' : ''}, ${Number((hours % hoursPerYear).toFixed(2))}h`;
}

/** Colours are stored with their opacity, as "#FF4788FF". */
export const color = (argb: string | null | undefined): string => argb?.replace('#FF', '#') || '#000';

/** Light enough for dark text on it. */
export function isTooLight(rgb: string): boolean {
  const [red, green, blue] = [1, 3, 5].map((start) => parseInt(rgb.slice(start, start + 2), 16));
  return (red * 299 + green * 587 + blue * 114) / 1000 > 200;
}
