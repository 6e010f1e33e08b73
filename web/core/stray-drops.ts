import { fields } from "./keys.ts";

/** Refuses what is dropped where nothing takes it, as browsers would open a file or a link in place of the page. */
export function refuseStrayDrops() {
  const refuse = (event: DragEvent) => {
    const { dataTransfer } = event;
    if (event.defaultPrevented || !dataTransfer) return;
    const taking = dataTransfer.types.includes("Files") ? "input[type=file], [contenteditable=true]" : fields;
    if (event.composedPath().some((place) => place instanceof Element && place.matches(taking))) return;
    event.preventDefault();
    dataTransfer.dropEffect = "none";
  };
  addEventListener("dragover", refuse);
  addEventListener("drop", refuse);
}
