import { createContext, useState } from "react"
import { onBack, type OnBack } from "../../platform/screen/backButton"

/** Where whoever has something to close asks to hear of the way back: from the system, or from the window around it. */
export const WayBackContext = createContext<OnBack>(onBack)

const makeHandlers = () => {
  const handlers = new Set<() => boolean>()
  const listen: OnBack = (handler) => {
    handlers.add(handler)
    return () => void handlers.delete(handler)
  }
  return { handlers, listen }
}

/**
 * Of the way back the system tells a window that lies over the screens, and nobody else. What is open inside closes first,
 * the newest before the others.
 */
export const useWayBackInside = (leave: () => void) => {
  const [{ handlers, listen }] = useState(makeHandlers)
  const goBack = () => {
    if (![...handlers].toReversed().some((handler) => handler())) leave()
  }
  return { goBack, listen }
}
