import { type ComponentRef, useLayoutEffect, useRef } from "react"
import type { Text } from "react-native"
import { AppText } from "./AppText"
import type { FittingTextProps } from "./FittingText"

const SCALE_STEP = 0.05

/**
 * The element's own scroll width is rounded, yet a fraction of a pixel too much costs whole characters. Letters of a Chinese
 * font may stand a little out of their line, and only a further line is cut off.
 */
const isCutOff = (element: HTMLElement) => {
  const content = document.createRange()
  content.selectNodeContents(element)
  const letter = Number.parseFloat(getComputedStyle(element).fontSize)
  return (
    content.getBoundingClientRect().width > element.getBoundingClientRect().width ||
    element.scrollHeight - element.clientHeight > letter / 2
  )
}

const fit = (element: HTMLElement, minimumFontScale: number) => {
  element.style.fontSize = ""
  const fontSize = Number.parseFloat(getComputedStyle(element).fontSize)
  for (let scale = 1; scale > minimumFontScale && isCutOff(element);) {
    scale = Math.max(minimumFontScale, scale - SCALE_STEP)
    element.style.fontSize = `${fontSize * scale}px`
  }
}

/** A text that gets smaller until it fits its place. Browsers have none of their own. */
export function FittingText({ minimumFontScale, ...props }: FittingTextProps) {
  const text = useRef<ComponentRef<typeof Text>>(null)
  useLayoutEffect(() => {
    // A text of the browser build is the element itself.
    const element = text.current as unknown as HTMLElement
    const resized = new ResizeObserver(() => fit(element, minimumFontScale))
    resized.observe(element)
    fit(element, minimumFontScale)
    return () => resized.disconnect()
  })
  return <AppText ref={text} {...props} />
}
