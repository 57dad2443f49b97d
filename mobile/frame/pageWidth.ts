import { createContext, use } from "react"
import { useWindowDimensions } from "react-native"

/** Set where a page has not the window to itself. */
export const PageWidthContext = createContext<number | null>(null)

/** For what floats over a page and is placed by its width. */
export const usePageWidth = (): number => {
  const { width } = useWindowDimensions()
  return use(PageWidthContext) ?? width
}
