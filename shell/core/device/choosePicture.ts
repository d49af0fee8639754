/** Asks for a picture: on a phone from the camera or the library, on a computer from its files. */
export async function choosePicture(source: 'camera' | 'library'): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/*';
  input.hidden = true;
  if (source === 'camera') input.capture = 'environment';
  // An iPhone tells nothing of what was chosen in an entry that stands nowhere.
  document.body.append(input);
  const { promise, resolve } = Promise.withResolvers<File | undefined>();
  input.onchange = () => resolve(input.files?.[0]);
  input.oncancel = () => resolve(undefined);
  input.click();
  return promise.finally(() => input.remove());
}
