import { createContext } from "react"

/** How wide the text around a picture or card is, before either has been laid out; 0 while nobody knows. */
export const MarkdownImageAvailableWidthContext = createContext(0)
