import type * as Native from "./picturePaste"

/** Of a table, Excel also copies a picture. A picture that was copied off a page comes with its tag, and without words. */
const hasWords = (clipboard: DataTransfer): boolean =>
  new DOMParser().parseFromString(clipboard.getData("text/html"), "text/html").body.textContent.trim() !== ""

/** True if there were pictures: then the browser should paste nothing else. */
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
