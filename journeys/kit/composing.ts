import type { Page } from "playwright-core"
import { Phone } from "../phone/phone.ts"
import type { AnyPhone } from "./anyPhone.ts"

/** A keyboard that has the letters of a word in the field until the word is chosen. */
export const composingOn = async (phone: AnyPhone) => {
  if (phone instanceof Phone) return { spell: phone.keyboard.compose, choose: phone.keyboard.type }
  const keys = await (phone as Page).context().newCDPSession(phone as Page)
  let text = ""
  return {
    spell: async (letters: string) => {
      text += letters
      const caret = { selectionStart: text.length, selectionEnd: text.length }
      await keys.send("Input.imeSetComposition", { text, ...caret })
    },
    choose: async (word: string) => {
      text = ""
      await keys.send("Input.insertText", { text: word })
    }
  }
}
