import { useEffect, useRef } from "react"
import { announce } from "../../../platform/screen/announce"
import type { GrowingMarkdown } from "../parse/growingMarkdown"
import { beginToListen, newSentences, type Spoken } from "./sentences"

/** Reads out what is written while somebody is there, from the sentence on at which she comes. */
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
