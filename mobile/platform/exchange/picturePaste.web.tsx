import type * as Native from "./picturePaste"

/**
 * Whether the clipboard holds words beside its picture. Spreadsheet programs also copy a table as a picture. A picture that
 * was copied from a web page comes with its HTML tag, but without words.
 */
const hasWords = (clipboard: DataTransfer): boolean =>
  new DOMParser().parseFromString(clipboard.getData("text/html"), "text/html").body.textContent.trim() !== ""

/** Takes the pictures on the clipboard. True if there were any: then the browser should paste nothing else. */
export const takePastedPictures = (
  clipboard: DataTransfer | null,
  take: (uris: ReadonlyArray<string>) => void
): boolean => {
  const pictures = [...(clipboard?.files ?? [])].filter(({ type }) => type.startsWith("image/"))
  if (clipboard === null || pictures.length === 0 || hasWords(clipboard)) return false
  take(pictures.map((picture) => URL.createObjectURL(picture)))
  return true
}

export const PicturePaste: typeof Native.PicturePaste = ({ children, onPaste }) => (
  <div
    style={{ display: "contents" }}
    onPaste={(event) => {
      if (takePastedPictures(event.clipboardData, onPaste)) event.preventDefault()
    }}
  >
    {children}
  </div>
)
