import { createContext } from "react"

/** True inside a pane beside the list that it was chosen from: there is no way back, only another choice. */
export const BesideListContext = createContext(false)
