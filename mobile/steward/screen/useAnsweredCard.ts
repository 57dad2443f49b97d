import { useEffect, useRef, useState } from "react"
import { afterPress } from "../../theme/presses/afterPress"
import { keyboard } from "../../platform/screen/keyboard"

/**
 * The card into which an answer is being written, and what its field tells of its focus. Android leaves the focus in a
 * field whose keyboard was put away. Until the keyboard is back, nothing is written there.
 */
export const useAnsweredCard = () => {
  const [focused, setFocused] = useState<string | null>(null)
  const [isPutAway, setIsPutAway] = useState(false)
  const latest = useRef<string | null>(null)
  useEffect(() => {
    let wasOpen = keyboard.height() > 0
    return keyboard.subscribe(() => {
      const isOpen = keyboard.height() > 0
      if (isOpen !== wasOpen) setIsPutAway(wasOpen)
      wasOpen = isOpen
    })
  }, [])
  return {
    answeredCardId: isPutAway ? null : focused,
    onFocusChange: (cardId: string | null) => {
      latest.current = cardId
      const tell = () => {
        if (latest.current !== cardId) return
        setIsPutAway(false)
        setFocused(cardId)
      }
      // The composer comes back, and would move the card away under the finger.
      if (cardId === null) afterPress(tell)
      else tell()
    }
  }
}
