import type { Surroundings } from "./screen.ts"
import type { Emit } from "./system/network.ts"
import { mostIn, TextField, textOf } from "./textField.ts"
import type { Handle, View } from "./view.ts"

const HEIGHT = 300
/** On a phone that lies on its side, the keyboard has lower keys. */
const HEIGHT_ON_SIDE = 190

/** The software keyboard, and the fields that it types into. */
export class Keyboard {
  readonly #emit: Emit
  readonly #handle: Handle
  readonly #window: Surroundings["window"]
  readonly #fields = new Map<number, TextField>()
  #isShown = false
  /** True while real keys are attached to the phone. The software keyboard then stays away. */
  hasRealKeys = false
  /** The field that is typed into. It stays the same while a window lies over it. */
  #field: View | undefined
  /** Where the app believes the caret to be. */
  #told = ""
  /** Events that the app has not been told of yet. */
  readonly #untold: Array<() => void> = []

  /** `soon` has `tell` called with the next frame. */
  constructor({ emit, window }: Pick<Surroundings, "emit" | "window">, handle: Handle, soon: () => void) {
    this.#emit = emit
    this.#handle = (...event) => {
      this.#untold.push(() => handle(...event))
      soon()
    }
    this.#window = window
  }

  /** The app hears of all keys since the last frame in one go, and draws only then. */
  readonly tell = () => {
    for (const tell of this.#untold.splice(0)) tell()
  }

  readonly #show = (isShown: boolean) => {
    if (this.#isShown === isShown || this.hasRealKeys) return
    this.#isShown = isShown
    const { height, width } = this.#window()
    const shownHeight = width > height ? HEIGHT_ON_SIDE : HEIGHT
    const endCoordinates = { screenX: 0, screenY: 0, width: 0, height: isShown ? shownHeight : 0 }
    const event = { duration: 0, easing: "keyboard", endCoordinates }
    this.#emit(isShown ? "keyboardDidShow" : "keyboardDidHide", event)
  }

  readonly #heldBy = ({ tag }: View): TextField => {
    const field = this.#fields.get(tag) ?? new TextField()
    this.#fields.set(tag, field)
    return field
  }

  /** Tells the app where the caret is, but only in the field that has the keyboard. */
  readonly #tellSelection = (view: View, selection = this.#heldBy(view).selection) => {
    const place = `${view.tag}:${selection.start}-${selection.end}`
    if (this.#field?.tag !== view.tag || place === this.#told) return
    this.#told = place
    this.#handle(view.owner, "topSelectionChange", { target: view.tag, selection })
  }

  readonly enter = (view: View) => {
    if (this.#field?.tag !== view.tag) {
      if (this.#field) this.#handle(this.#field.owner, "topBlur", { target: this.#field.tag })
      this.#field = view
      this.#handle(view.owner, "topFocus", { target: view.tag })
      this.#tellSelection(view)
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

  /** The way back hides the keyboard, but the field keeps the focus. */
  readonly putAway = () => this.#show(false)

  /** Another app has come to the front. The keyboard has gone, but the system need not tell this app. */
  readonly goUnseen = () => void (this.#isShown = false)

  readonly #change = (view: View, change: (field: TextField) => void) => {
    this.enter(view)
    const field = this.#heldBy(view)
    const { end, start } = field.selection
    // The system first puts the caret behind selected words, and then the new ones in their place.
    if (start < end) this.#tellSelection(view, { start: end, end })
    change(field)
    this.#tellChange(view)
  }

  readonly #tellChange = (view: View) => {
    const field = this.#heldBy(view)
    const { changes: eventCount, selection, text } = field
    this.#untold.push(() => void (field.heard = eventCount))
    this.#handle(view.owner, "topChange", { target: view.tag, text, eventCount, selection })
    this.#tellSelection(view)
  }

  /** Takes back the last change, as Ctrl+Z does, or a button of the keyboard's own. */
  readonly undo = (view: View) => this.#heldBy(view).undo(() => this.#tellChange(view))

  /** Puts this text in place of the field's own. */
  readonly replace = (view: View, text: string) => {
    this.enter(view)
    this.select(view, 0, this.#heldBy(view).text.length)
    this.type(view, text)
  }

  /** Types a text where the caret stands. */
  readonly type = (view: View, text: string) => this.#change(view, (field) => field.write(text, mostIn(view)))

  /** Adds a letter to a word that stands in the field while she composes it. What is typed next takes its place. */
  readonly compose = (view: View, letter: string) => this.#change(view, (field) => field.compose(letter))

  /**
   * Erases a letter. As in a word that is still being composed, the app hears of the new text before it hears of the key.
   */
  readonly erase = (view: View) => {
    const field = this.#heldBy(view)
    if (field.selection.end > 0) this.#change(view, field.erase)
    this.#handle(view.owner, "topKeyPress", { target: view.tag, key: "Backspace" })
  }

  /** Moves the caret, as a finger does that slides over the space bar. */
  readonly moveCaret = (view: View, by: number) => {
    const place = this.#heldBy(view).selection.start + by
    this.select(view, place, place)
  }

  /** Selects what stands between these two places, or puts the caret there if they are the same. */
  readonly select = (view: View, start: number, end: number) => {
    this.#heldBy(view).select(start, end)
    this.#tellSelection(view)
  }

  readonly draw = (view: View) => this.#heldBy(view).draw(view)
  readonly show = (view: View) => {
    this.#heldBy(view).show()
    this.#tellSelection(view)
  }
  /** Carries out a command with which the app changes a field without drawing it. */
  readonly obey = (view: View, wanted: ReadonlyArray<unknown>) => {
    this.#heldBy(view).obey(wanted)
    this.#tellSelection(view)
  }

  readonly textIn = (view: View): string => {
    const field = this.#fields.get(view.tag)
    return field?.isShown ? field.text : textOf(view)
  }

  readonly field = () => this.#field

  /** Presses the key that completes a line. */
  readonly submit = () => {
    if (!this.#field) throw new Error("No field has the keyboard.")
    const { owner, tag: target } = this.#field
    this.#handle(owner, "topSubmitEditing", { target, text: this.textIn(this.#field) })
  }
}
