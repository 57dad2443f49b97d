import type { Page } from "playwright-core"
import { Phone } from "../phone/phone.ts"
import type { AnyPhone, ChosenFile } from "./anyPhone.ts"

/** Pastes the picture into the field that has the focus. */
export const pastePicture = async (phone: AnyPhone, picture: ChosenFile): Promise<void> => {
  if (phone instanceof Phone) return phone.paste(picture)
  await (phone as Page).evaluate(
    ({ bytes, mimeType, name }) => {
      const clipboardData = new DataTransfer()
      clipboardData.items.add(new File([Uint8Array.from(bytes)], name, { type: mimeType }))
      const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true })
      document.activeElement!.dispatchEvent(paste)
    },
    { ...picture, bytes: [...picture.buffer], buffer: undefined }
  )
}
