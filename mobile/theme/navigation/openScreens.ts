import { createContext } from "react"

/** Changes with every screen that comes or goes. */
export const OpenScreensContext = createContext("")
