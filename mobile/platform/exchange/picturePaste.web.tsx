import type * as Native from "./picturePaste"

/** True if there were pictures: then the browser should paste nothing else. */
export const takePastedPictures = (
  clipboard: DataTransfer | null,
  take: (uris: ReadonlyArray<string>) => void
): boolean => {
  const pictures = [...(clipboard?.files ?? [])].filter(({ type }) => type.startsWith("image/"))
  if (pictures.length === 0) return false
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
