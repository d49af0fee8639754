import { normalized } from '#kit/text/normalized';

/** A number of bytes as people read it. `units` are those of the translation "BYTES_SIZE_STRINGS", smallest first. */
export function sizeToText(bytes: number, units: readonly string[] = [], inMegabytes = false): string {
  if (!bytes) return units.length ? '0 Bytes' : '0';
  const step = inMegabytes ? 2 : Math.floor(Math.log(bytes) / Math.log(1024));
  const value = Math.round((100 * bytes) / 1024 ** step) / 100;
  return units.length ? `${value} ${units[step]}` : String(value);
}

export const trimmedText = (text: string, length: number): string =>
  text.length <= length ? text : `${text.slice(0, length)}...`;

export const insertAtPost = (text: string, position: number, insertion: string): string =>
  text.slice(0, position) + insertion + text.slice(position);

/** Letters that are no plain letter with a sign on it. */
const whole: Readonly<Record<string, string>> = {
  ...{ Æ: 'AE', æ: 'ae', Œ: 'OE', œ: 'oe', Ø: 'O', ø: 'o', Ł: 'L', ł: 'l', Đ: 'D', đ: 'd', ı: 'i', ȷ: 'j' },
  ...{ Ħ: 'H', ħ: 'h', Ŧ: 'T', ŧ: 't', Ɓ: 'B', ɓ: 'b', Ɨ: 'I', ɨ: 'i', Ꝏ: 'OO', ꝏ: 'oo', ꝸ: 'um' },
  ...{ ᴀ: 'A', ʙ: 'B', ᴄ: 'C', ᴅ: 'D', ᴇ: 'E', ɢ: 'G', ʜ: 'H', ɪ: 'I', ᴊ: 'J', ᴋ: 'K', ʟ: 'L', ᴍ: 'M' },
  ...{ ɴ: 'N', ᴏ: 'O', ᴘ: 'P', ʀ: 'R', ᴛ: 'T', ᴜ: 'U', ᴠ: 'V', ᴡ: 'W', ʏ: 'Y', ᴢ: 'Z' },
};

/** The text in plain letters: accents fall away, ligatures are spelled out, everything else stays. */
export const latinize = (text: string): string =>
  normalized(text, 'NFC').replace(/[^\p{ASCII}]/gu, (letter) => {
    const plain = letter.normalize('NFKD').replace(/\p{M}/gu, '');
    return whole[plain] ?? (/^[a-z]+$/i.test(plain) ? plain : letter);
  });
