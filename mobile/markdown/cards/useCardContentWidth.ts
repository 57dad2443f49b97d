import { use, useState } from "react"
import type { LayoutChangeEvent } from "react-native"
import { MarkdownImageAvailableWidthContext } from "../availableWidth"

/** The width for what is drawn inside a card: a good guess at first, so that nothing jumps, then the measured one. */
export const useCardContentWidth = (horizontalInset: number) => {
  const available = use(MarkdownImageAvailableWidthContext)
  const [measured, setMeasured] = useState(0)
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const width = Math.floor(nativeEvent.layout.width)
    setMeasured((last) => (Math.abs(width - last) > 1 ? width : last))
  }
  return { width: measured || Math.max(0, Math.floor(available - horizontalInset)), onLayout }
}
