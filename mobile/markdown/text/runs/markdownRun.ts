import { withTurningSignsSeen } from "../../../platform/screen/turningSigns"
import type { MarkdownFileIconKey } from "../../links/fileIcons"

export interface RunStyle {
  readonly bold?: true
  readonly italic?: true
  readonly strikethrough?: true
  readonly code?: true
  readonly href?: string
  /** Of a link to a web page. */
  readonly externalHost?: string
  /** Of a link to a file. */
  readonly fileIcon?: MarkdownFileIconKey
  /** Of something that an agent can do. */
  readonly skillName?: string
  /** A "spacer" is an empty line between what is read. */
  readonly role?: "heading" | "list-marker" | "spacer"
  readonly headingLevel?: number
  /** The height of a spacer. */
  readonly spacing?: number
}

/** A text that looks the same from its beginning to its end. */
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

/** Adds to the last run where it can: as few as possible, for each costs a view. */
export const appendRun = (runs: Array<NativeMarkdownRun>, style: RunStyle, written: string): void => {
  if (written === "") return
  const text = withTurningSignsSeen(written)
  const last = runs.at(-1)
  if (last !== undefined && isSameStyle(last, style))
    runs[runs.length - 1] = { ...last, text: last.text + text }
  else runs.push({ ...style, text })
}
