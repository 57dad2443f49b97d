import { withTurningSignsSeen } from "../../../platform/screen/turningSigns"
import type { MarkdownFileIconKey } from "../../links/fileIcons"

export interface RunStyle {
  readonly bold?: true
  readonly italic?: true
  readonly strikethrough?: true
  readonly code?: true
  readonly href?: string
  /** Set for a link to a web page: the host of that page. */
  readonly externalHost?: string
  /** Set for a link to a file: the kind of its icon. */
  readonly fileIcon?: MarkdownFileIconKey
  /** Set for the name of an agent's skill. */
  readonly skillName?: string
  /** A "spacer" is an empty line between two blocks. */
  readonly role?: "heading" | "list-marker" | "spacer"
  readonly headingLevel?: number
  /** The height of a spacer. */
  readonly spacing?: number
}

/** A piece of text in a single style. */
export interface NativeMarkdownRun extends RunStyle {
  readonly text: string
}

const isWithin = (a: RunStyle, b: RunStyle): boolean => {
  for (const name in a) {
    if (name !== "text" && a[name as keyof RunStyle] !== b[name as keyof RunStyle]) return false
  }
  return true
}

/** Compares everything but the texts. */
export const isSameStyle = (a: RunStyle, b: RunStyle): boolean => isWithin(a, b) && isWithin(b, a)

/** Adds a text, to the last run if the style is the same: each run costs a view. */
export const appendRun = (runs: Array<NativeMarkdownRun>, style: RunStyle, written: string): void => {
  if (written === "") return
  const text = withTurningSignsSeen(written)
  const last = runs.at(-1)
  if (last !== undefined && isSameStyle(last, style))
    runs[runs.length - 1] = { ...last, text: last.text + text }
  else runs.push({ ...style, text })
}
