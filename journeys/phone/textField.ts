import type { View } from "./view.ts"

interface Selection {
  readonly start: number
  readonly end: number
}

/** What the app draws into the field: letters and looks. */
const drawnIn = ({ children, props }: View): string => {
  const { color, fontWeight, letterSpacing, text } = props
  return JSON.stringify([text, color, fontWeight, letterSpacing, children.map(drawnIn)])
}

export const textOf = ({ children, props }: View): string =>
  typeof props["text"] === "string" ? props["text"] : children.map(textOf).join("")

export const mostIn = ({ props }: View) =>
  typeof props["maxLength"] === "number" ? props["maxLength"] : undefined

/** The system's own field: it holds its text and its caret itself, and follows the app only as long as nobody types. */
export class TextField {
  text = ""
  selection: Selection = { start: 0, end: 0 }
  /** How often something was typed, by the system's count. */
  changes = 0
  #drawn = ""
  #coming: { readonly text: string; readonly seenChanges: unknown } | undefined

  /** Puts this in place of the selection, as far as there is room. */
  readonly write = (wanted: string, maxLength = Infinity) => {
    const { end, start } = this.selection
    const written = wanted.slice(0, Math.max(0, maxLength - this.text.length + end - start))
    this.text = this.text.slice(0, start) + written + this.text.slice(end)
    this.#moveTo(start + written.length)
    this.changes += 2
  }

  #moveTo(start: number, end = start) {
    const within = (position: number) => Math.max(0, Math.min(position, this.text.length))
    this.selection = { start: within(start), end: within(end) }
  }

  readonly select = (start: number, end: number) => this.#moveTo(start, end)

  /** Whatever the app has not seen of what was typed outdates it. */
  readonly #isOutdated = (seenChanges: unknown) => Number(seenChanges ?? 0) < this.changes

  readonly #take = (text: string) => {
    const { end, start } = this.selection
    const behind = this.text.length - start
    this.text = text
    // The caret stays as far from the end as it was.
    if (start === end) this.#moveTo(text.length - behind)
    else this.#moveTo(start, end)
  }

  /** The app has drawn the field. What is like the drawing before never gets into it, whatever was typed meanwhile. */
  readonly draw = (view: View) => {
    const drawn = drawnIn(view)
    const seenChanges = view.props["mostRecentEventCount"]
    if (drawn === this.#drawn || this.#isOutdated(seenChanges)) return
    this.#drawn = drawn
    // The system cuts what the app puts there like what is typed.
    this.#coming = { text: textOf(view).slice(0, mostIn(view)), seenChanges }
  }

  isShown = false
  /** The next frame shows it. */
  readonly show = () => {
    this.isShown = true
    const { seenChanges, text } = this.#coming ?? {}
    this.#coming = undefined
    if (text !== undefined && !this.#isOutdated(seenChanges)) this.#take(text)
  }

  /** The command by which the app changes text or caret without drawing. */
  readonly obey = ([seenChanges, text, start, end]: ReadonlyArray<unknown>) => {
    if (this.#isOutdated(seenChanges)) return
    if (typeof text === "string") this.#take(text)
    if (Number(start) >= 0 && Number(end) >= 0) this.#moveTo(Number(start), Number(end))
  }
}
