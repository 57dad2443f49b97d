import { createContext } from "react"

/** A text that changes with every screen that opens or closes. */
export const OpenScreensContext = createContext("")
