/** Browsers open a file that is dropped on a page in the page's place: only what takes files may have one. */
export function refuseDroppedFiles() {
  const refuse = (event: DragEvent) => {
    const { dataTransfer, target } = event;
    if (event.defaultPrevented || !dataTransfer?.types.includes("Files")) return;
    if (target instanceof Element && target.closest("input[type=file], [contenteditable=true]")) return;
    event.preventDefault();
    dataTransfer.dropEffect = "none";
  };
  addEventListener("dragover", refuse);
  addEventListener("drop", refuse);
}
