import type { Emit } from "./system/network.ts"
import type { Handle, View } from "./view.ts"

const HEIGHT = 300

const textOf = ({ children, props }: View): string =>
  typeof props["text"] === "string" ? props["text"] : children.map(textOf).join("")

/** The software keyboard, and what is typed with it. */
export class Keyboard {
  readonly #emit: Emit
  readonly #handle: Handle
  readonly #typed = new Map<number, { readonly text: string; readonly change: number }>()
  #changes = 0
  #isShown = false
  /** It stays the one that is typed into while a window lies over it. */
  #field: View | undefined

  constructor(emit: Emit, handle: Handle) {
    this.#emit = emit
    this.#handle = handle
  }

  readonly #show = (isShown: boolean) => {
    if (this.#isShown === isShown) return
    this.#isShown = isShown
    const endCoordinates = { screenX: 0, screenY: 0, width: 0, height: isShown ? HEIGHT : 0 }
    const event = { duration: 0, easing: "keyboard", endCoordinates }
    this.#emit(isShown ? "keyboardDidShow" : "keyboardDidHide", event)
  }

  readonly enter = (field: View) => {
    if (this.#field?.tag !== field.tag) {
      if (this.#field) this.#handle(this.#field.owner, "topBlur", { target: this.#field.tag })
      this.#field = field
      this.#handle(field.owner, "topFocus", { target: field.tag })
    }
    this.#show(true)
  }

  readonly leave = (field: View) => {
    if (this.#field?.tag !== field.tag) return
    this.#field = undefined
    this.#handle(field.owner, "topBlur", { target: field.tag })
    this.#show(false)
  }

  /** A window has opened over the others: the keyboard goes until a field in there wants it. */
  readonly makeRoom = () => this.#show(false)

  /** With the way back, which takes the focus from no field. */
  readonly putAway = () => this.#show(false)

  /** Another app has come to the front. The system need not tell this one. */
  readonly goUnseen = () => void (this.#isShown = false)

  /** Puts this text in place of the field's own. */
  readonly type = (field: View, text: string) => {
    this.enter(field)
    const { owner, tag: target } = field
    this.#typed.set(target, { text, change: ++this.#changes })
    this.#handle(owner, "topChange", { target, text, eventCount: this.#changes })
    const selection = { start: text.length, end: text.length }
    this.#handle(owner, "topSelectionChange", { target, selection })
  }

  /** What the app has not yet answered to is still as it was typed. */
  readonly textIn = (field: View): string => {
    const typed = this.#typed.get(field.tag)
    if (typed && typed.change > Number(field.props["mostRecentEventCount"] ?? 0)) return typed.text
    return String(field.props["text"] ?? field.children.map(textOf).join(""))
  }

  readonly field = () => this.#field

  /** The key that completes a line. */
  readonly submit = () => {
    if (!this.#field) throw new Error("No field has the keyboard.")
    const { owner, tag: target } = this.#field
    this.#handle(owner, "topSubmitEditing", { target, text: this.textIn(this.#field) })
  }
}
