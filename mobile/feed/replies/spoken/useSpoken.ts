import { useEffect, useRef } from "react"
import { announce } from "../../../platform/screen/announce"
import { newSentences } from "./sentences"

/** Reads out what is written while somebody is there, from the sentence on at which she comes. */
export const useSpoken = (markdown: string, isGrowing: boolean): void => {
  const from = useRef<number | null>(null)
  useEffect(() => {
    if (from.current === null) {
      if (isGrowing) from.current = newSentences(markdown, 0, false).end
      return
    }
    const { end, text } = newSentences(markdown, from.current, !isGrowing)
    from.current = end
    if (text !== "") announce(text)
  }, [markdown, isGrowing])
}
