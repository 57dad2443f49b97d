import { createContext, useState } from "react"
import { onBack, type OnBack } from "../../platform/screen/backButton"

/** Registers a handler for going back. The system calls it, or the window that the component is in. */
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
 * For a window over the screens. While it is open, the system reports going back to this window alone. `goBack` first closes
 * what is open inside the window, the newest first, and calls `leave` when nothing is.
 */
export const useWayBackInside = (leave: () => void) => {
  const [{ handlers, listen }] = useState(makeHandlers)
  const goBack = () => {
    if (![...handlers].toReversed().some((handler) => handler())) leave()
  }
  return { goBack, listen }
}
