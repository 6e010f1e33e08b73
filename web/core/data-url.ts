/** A file as a data URL, to be kept or sent as text. */
export const dataUrlOf = (file: Blob) =>
  new Promise<string>((read, failed) => {
    const reader = new FileReader();
    reader.onload = () => read(reader.result as string);
    reader.onerror = () => failed(reader.error ?? new Error("The file can't be read"));
    reader.readAsDataURL(file);
  });
