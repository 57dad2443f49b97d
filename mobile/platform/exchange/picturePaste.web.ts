import type { ClipboardEvent } from "react"
import type { ViewProps } from "react-native"
import type { PicturePaste } from "./picturePaste"

/** True when there were any: then nothing else is to be pasted. */
export const takePastedPictures = (
  clipboard: DataTransfer | null,
  take: (uris: ReadonlyArray<string>) => void
): boolean => {
  const pictures = [...(clipboard?.files ?? [])].filter(({ type }) => type.startsWith("image/"))
  if (pictures.length === 0) return false
  take(pictures.map((picture) => URL.createObjectURL(picture)))
  return true
}

export const picturePaste: PicturePaste = (take) => {
  const handler: ViewProps & { readonly onPaste: (event: ClipboardEvent) => void } = {
    onPaste: (event) => {
      if (takePastedPictures(event.clipboardData, take)) event.preventDefault()
    }
  }
  return handler
}
