/** What a new account's e-mail address and password must be like; the server checks the same. */
export const isEmail = (text: string): boolean =>
  /^[\w-]+(\.[\w-]+)*(\+[a-z\d-]+)?@[a-z\d-]+(\.[a-z\d-]+)*$/i.test(text);

export const isLongEnough = (password: string): boolean => password.length >= 8;

/** A lower-case and an upper-case letter, a digit and one of $@!%*?&, and it begins with one of these. */
export const isVaried = (password: string): boolean =>
  /^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)(?=.*[$@!%*?&])[A-Za-z\d$@!%*?&].{7,}$/s.test(password);
