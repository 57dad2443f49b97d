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
  /** How many of these changes the app has heard of. */
  heard = 0
  /** What stands before the caret of a word that the keyboard still composes. */
  #composed = ""
  /** What the field held before each text that the app has set, for `undo`. The app sets whole texts, one with each letter. */
  #earlier: ReadonlyArray<string> = []
  #drawn = ""
  #coming: { readonly text: string; readonly seenChanges: unknown } | undefined

  /** Puts this in place of what is composed or selected, as far as there is room. */
  readonly write = (wanted: string, maxLength = Infinity) => {
    const { end } = this.selection
    const start = this.selection.start - this.#composed.length
    this.#composed = ""
    const written = wanted.slice(0, Math.max(0, maxLength - this.text.length + end - start))
    this.text = this.text.slice(0, start) + written + this.text.slice(end)
    this.#moveTo(start + written.length)
    this.changes += 2
  }

  /** Adds a letter to a word that is not chosen yet. */
  readonly compose = (letter: string) => {
    const letters = this.#composed + letter
    this.write(letters)
    this.#composed = letters
  }

  readonly erase = () => {
    const { end, start } = this.selection
    const composed = this.#composed.slice(0, -1)
    this.select(start === end ? start - 1 : start, end)
    this.write("")
    this.#composed = composed
  }

  /** Takes out the whole text, and only then puts in the one before. `tell` is called after each. */
  readonly undo = (tell: () => void) => {
    const before = this.#earlier.at(-1)
    if (before === undefined) return
    this.#earlier = this.#earlier.slice(0, -1)
    for (const text of ["", before]) {
      this.select(0, this.text.length)
      this.write(text)
      tell()
    }
  }

  #moveTo(start: number, end = start) {
    const within = (position: number) => Math.max(0, Math.min(position, this.text.length))
    this.selection = { start: within(start), end: within(end) }
  }

  readonly select = (start: number, end: number) => {
    this.#composed = ""
    this.#moveTo(start, end)
  }

  /** Once the app has moved the caret or the composed letters, the keyboard leaves these behind and begins a new word. */
  readonly #letApp = (change: () => void) => {
    const { start: before } = this.selection
    change()
    const { start } = this.selection
    if (start !== before || !this.text.slice(0, start).endsWith(this.#composed)) this.#composed = ""
  }

  /** Whether the app's text is out of date, because more was typed than the app had seen. */
  readonly #isOutdated = (seenChanges: unknown) => Number(seenChanges ?? 0) < this.changes

  readonly #take = (text: string) => {
    const { end, start } = this.selection
    const behind = this.text.length - start
    // A field that the app empties forgets what could be undone.
    this.#earlier = text === "" ? [] : [...this.#earlier, this.text]
    this.text = text
    // The caret stays as far from the end as it was.
    if (start === end) this.#moveTo(text.length - behind)
    else this.#moveTo(start, end)
  }

  /**
   * Called when the app has drawn the field. A drawing like the one before never gets into the field, whatever was typed
   * meanwhile.
   */
  readonly draw = (view: View) => {
    const drawn = textOf(view) && drawnIn(view)
    const seenChanges = view.props["mostRecentEventCount"]
    if (drawn === this.#drawn || Number(seenChanges ?? 0) < this.heard) return
    this.#drawn = drawn
    // The system cuts what the app puts there like what is typed.
    this.#coming = { text: textOf(view).slice(0, mostIn(view)), seenChanges }
  }

  isShown = false
  /** Called with the next frame, which shows the app's drawing. */
  readonly show = () => {
    this.isShown = true
    const { seenChanges, text } = this.#coming ?? {}
    this.#coming = undefined
    if (text !== undefined && !this.#isOutdated(seenChanges)) this.#letApp(() => this.#take(text))
  }

  /** The command by which the app changes text or caret without drawing. */
  readonly obey = ([seenChanges, text, start, end]: ReadonlyArray<unknown>) => {
    if (this.#isOutdated(seenChanges)) return
    this.#letApp(() => {
      if (typeof text === "string") this.#take(text)
      if (Number(start) >= 0 && Number(end) >= 0) this.#moveTo(Number(start), Number(end))
    })
  }
}
