/** In signs. No address has more, and no password needs more. */
export const longest = { email: 254, password: 1000 } as const;

/** What a new account's e-mail address and password must be like; the server checks the same. */
export const isEmail = (text: string): boolean =>
  text.length <= longest.email && /^[\w-]+(\.[\w-]+)*(\+[a-z\d-]+)?@[a-z\d-]+(\.[a-z\d-]+)*$/i.test(text);

export const isLongEnough = (password: string): boolean => password.length >= 8;

/** A lower-case and an upper-case letter, a digit and one of $@!%*?&, and it begins with one of these. */
export const isVaried = (password: string): boolean =>
  /^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)(?=.*[$@!%*?&])[A-Za-z\d$@!%*?&].{7,}$/s.test(password);

/** Whoever writes her own into somebody's file would come in as her. */
export const adresseFixe = "Cette adresse sert à se connecter : seule l'administration peut la changer.";
