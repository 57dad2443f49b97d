import { useEffect, useRef } from "react"
import { announce } from "../../../platform/screen/announce"
import type { GrowingMarkdown } from "../parse/growingMarkdown"
import { beginToListen, newSentences, type Spoken } from "./sentences"

/** Reads out a text while it grows, from the sentence on that is being written when the user comes. */
export function SpokenText({ grown }: { readonly grown: GrowingMarkdown }) {
  const listened = useRef<Spoken | null>(null)
  useEffect(() => {
    if (listened.current === null) {
      if (!grown.isWhole) listened.current = beginToListen(grown)
      return
    }
    const { spoken, text } = newSentences(listened.current, grown)
    listened.current = spoken
    if (text !== "") announce(text)
  }, [grown])
  return null
}
