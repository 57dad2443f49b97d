import { createContext, use } from "react"
import { useWindowDimensions } from "react-native"

/** The width of a page that shares the window with others, else null. */
export const PageWidthContext = createContext<number | null>(null)

/** The width of the page around this view, to place menus and the like that float over it. */
export const usePageWidth = (): number => {
  const { width } = useWindowDimensions()
  return use(PageWidthContext) ?? width
}
