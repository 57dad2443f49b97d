import { TextInputWrapper } from "expo-paste-input"
import type { ComponentType, ReactElement } from "react"

interface PicturePasteProps {
  /** Called with the address of each picture, for `pastedPictures`. */
  readonly onPaste: (uris: ReadonlyArray<string>) => void
  /** A single text field of the system, which gets all the room that there is. */
  readonly children: ReactElement
}

/** Takes the pictures that are pasted into a field. */
export const PicturePaste: ComponentType<PicturePasteProps> = ({ children, onPaste }) => (
  <TextInputWrapper
    style={{ flexShrink: 1 }}
    onPaste={(pasted) => {
      if (pasted.type === "images" && pasted.uris.length > 0) onPaste(pasted.uris)
    }}
  >
    {children}
  </TextInputWrapper>
)
