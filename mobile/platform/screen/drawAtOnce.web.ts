// @ts-expect-error There are no types for it here.
import { flushSync } from "react-dom"

/** Draws in the same task: otherwise the browser paints the empty page first. */
export const drawAtOnce = (draw: () => void): void => flushSync(draw)
