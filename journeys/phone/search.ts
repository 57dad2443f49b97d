import type { Acts } from "../kit/acts.ts"
import type { Found, Role, Traits } from "../kit/anyPhone.ts"
import { FRAME_MS, type Screen } from "./screen.ts"
import { until } from "./until.ts"
import { type Seen, type View, WHOLE_SCREEN } from "./view.ts"

/** The roles for which Android has other words. */
const ANDROID_ROLES: Readonly<Partial<Record<Role, ReadonlyArray<string>>>> = {
  heading: ["header", "heading"],
  img: ["image", "img"],
  searchbox: ["search", "searchbox"]
}
const ROLES_OF_KINDS: Readonly<Record<string, Role>> = {
  AndroidTextInput: "textbox",
  AndroidSwitch: "switch",
  ModalHostView: "dialog"
}

const inOneLine = (text: string) => text.replace(/\s+/g, " ").trim()

const fits = (text: string, wanted: string | RegExp, isExact = false): boolean => {
  const line = inOneLine(text)
  if (wanted instanceof RegExp) return wanted.test(line)
  const words = inOneLine(wanted)
  return isExact ? line === words : line.toLowerCase().includes(words.toLowerCase())
}

/** What a browser shows in paragraphs, a phone may draw as one text of several lines. */
const hasLine = (text: string, ...wanted: [string | RegExp, boolean?]) =>
  fits(text, ...wanted) || text.split("\n").some((line) => fits(line, ...wanted))

const stateOf = ({ kind, props }: View) => {
  const state = (props["accessibilityState"] ?? {}) as {
    readonly checked?: unknown
    readonly disabled?: unknown
  }
  return {
    isChecked: (kind === "AndroidSwitch" ? props["on"] : state.checked) === true,
    isDisabled: state.disabled === true || props["enabled"] === false || props["editable"] === false
  }
}

const refusesTouches = (view: View) => view.props["pointerEvents"] === "none" || stateOf(view).isDisabled

const SEEN_AFTER_FRAMES = 4

/** After each start of the app, `screen` is a new one. */
interface PhoneToSearch {
  readonly screen: Screen
  /** Errors that the app did not catch. They end the search at once. */
  readonly failures: ReadonlyArray<unknown>
  readonly acts: Acts
}

/** Looks for something on a phone's screen as often as it is asked for it, and waits until it is there. */
class Search implements Found {
  readonly #phone: PhoneToSearch
  readonly #what: string
  readonly #find: () => ReadonlyArray<Seen>

  constructor(phone: PhoneToSearch, what: string, find: () => ReadonlyArray<Seen>) {
    this.#phone = phone
    this.#what = what
    this.#find = find
  }

  #narrow(what: string, narrow: (all: ReadonlyArray<Seen>) => ReadonlyArray<Seen>) {
    return new Search(this.#phone, what, () => narrow(this.#find()))
  }

  #inside(what: string, find: (inside: ReadonlyArray<Seen>) => ReadonlyArray<Seen>) {
    return this.#narrow(`${what} in ${this.#what}`, (places) => {
      const outer = new Set(places.map(({ view }) => view))
      const isInside = ({ around, view }: Seen) =>
        around.some((each) => outer.has(each)) || (view.kind === "AndroidTextInput" && outer.has(view))
      return find(this.#phone.screen.seen().filter(isInside))
    })
  }

  /** The text of a view. A space follows each text of its own, but not the emphasised words within one. */
  readonly #textOf = (view: View): string => {
    if (view.kind === "AndroidTextInput") return this.#phone.screen.keyboard.textIn(view)
    if (typeof view.props["text"] === "string") return view.props["text"]
    const text = view.children.map(this.#textOf).join("")
    return view.kind === "RCTText" ? `${text} ` : text
  }

  readonly #nameOf = (view: View): string => {
    const label = view.props["accessibilityLabel"]
    if (typeof label === "string" && label !== "") return label
    if (/Text/.test(view.kind)) return this.#textOf(view)
    return view.children.map(this.#nameOf).join(" ")
  }

  getByRole(role: Role, traits: Traits = {}) {
    const { checked, disabled, exact, name } = traits
    const what = `${role}${name === undefined ? "" : ` "${name}"`}`
    const roles = ANDROID_ROLES[role] ?? [role]
    return this.#inside(what, (inside) => {
      const window = this.#phone.screen.topWindow()
      return inside.filter(({ around, view }) => {
        const isHidden = [view, ...around].some(
          ({ props }) => props["importantForAccessibility"] === "no-hide-descendants"
        )
        if (isHidden || (window !== undefined && window !== view && !around.includes(window))) return false
        const own = view.props["role"] ?? view.props["accessibilityRole"] ?? ROLES_OF_KINDS[view.kind]
        if (!roles.includes(String(own))) return false
        if (name !== undefined && !fits(this.#nameOf(view), name, exact)) return false
        const { isChecked, isDisabled } = stateOf(view)
        return (checked ?? isChecked) === isChecked && (disabled ?? isDisabled) === isDisabled
      })
    })
  }

  getByText(text: string | RegExp, { exact }: { readonly exact?: boolean } = {}) {
    return this.#inside(`"${text}"`, (inside) => {
      const fitting = inside.filter(
        ({ view }) => view.kind !== "RCTRawText" && hasLine(this.#textOf(view), text, exact)
      )
      const around = new Set(fitting.flatMap((each) => each.around))
      return fitting.filter(({ view }) => !around.has(view))
    })
  }

  getByTestId(id: string) {
    return this.#inside(`view ${id}`, (inside) => inside.filter(({ view }) => view.props["testID"] === id))
  }

  first() {
    return this.nth(0)
  }
  last() {
    return this.nth(-1)
  }
  nth(index: number) {
    return this.#narrow(`${this.#what} at ${index}`, (all) => {
      const seen = all.at(index)
      return seen === undefined ? [] : [seen]
    })
  }
  /** Leaves nothing out, because a search finds nothing hidden anyway. */
  filter() {
    return this
  }
  or(other: Found) {
    const second = other as Search
    return this.#narrow(`${this.#what} or ${second.#what}`, (all) => {
      const found = new Set(all.map(({ view }) => view))
      return [...all, ...second.#find().filter(({ view }) => !found.has(view))]
    })
  }

  /** Looks until there is something, and each time only once the screen has changed. */
  #until<A>(why: () => string, look: () => A | undefined, patience?: number): Promise<A> {
    let seen: object | undefined
    const lookAnew = () => {
      if (this.#phone.failures.length > 0) throw new Error(why())
      const { state } = this.#phone.screen
      if (state === seen) return undefined
      seen = state
      return look()
    }
    return until(lookAnew, why, patience)
  }

  #one(patience?: number, isReady: (seen: Seen) => boolean = () => true) {
    const look = () => {
      const all = this.#find()
      return all.length === 1 && isReady(all[0]!) ? all[0]! : undefined
    }
    const why = () => {
      const count = this.#find().length
      return count === 1 ? `${this.#what} cannot be used.` : `There are ${count} of ${this.#what}.`
    }
    return this.#until(why, look, patience)
  }

  async waitFor({
    state = "visible",
    timeout
  }: { readonly state?: "visible" | "detached"; readonly timeout?: number } = {}) {
    if (state === "visible") return void (await this.#one(timeout))
    await this.#until(
      () => `${this.#what} has not gone.`,
      () => (this.#find().length === 0 ? true : undefined),
      timeout
    )
  }

  /** Waits for a view that can be touched: no window covers it, and it is not disabled. */
  #ready(timeout?: number) {
    return this.#one(timeout, ({ around, view }) => {
      const window = this.#phone.screen.topWindow()
      const isCovered = window !== undefined && !around.includes(window)
      return !isCovered && ![view, ...around].some(refusesTouches)
    })
  }

  /** Waits until the view can be touched and the user has seen it: nobody presses or replaces anything before. */
  async #seen(timeout?: number) {
    await this.#ready(timeout)
    for (let frame = 0; frame < SEEN_AFTER_FRAMES; frame++)
      await new Promise((next) => setTimeout(next, FRAME_MS))
    return this.#ready(timeout)
  }

  async click({ delay, timeout }: { readonly delay?: number; readonly timeout?: number } = {}) {
    const { view } = await this.#seen(timeout)
    this.#phone.acts.note()
    await this.#phone.screen.touch(view, delay)
  }
  async dblclick() {
    const { view } = await this.#ready()
    this.#phone.acts.note()
    // A busy app hears of both taps in one go.
    await Promise.all([this.#phone.screen.touch(view), this.#phone.screen.touch(view)])
  }
  /** Presses this and `next` so quickly that a busy app hears of both in one go. */
  async clickBoth(next: Found) {
    const pressed = [await this.#seen(), await (next as Search).#ready()]
    this.#phone.acts.note()
    await Promise.all(pressed.map(({ view }) => this.#phone.screen.touch(view)))
  }
  async fill(text: string) {
    const { view } = await this.#seen()
    this.#phone.acts.note()
    this.#phone.screen.keyboard.replace(view, text)
    await new Promise((heard) => setTimeout(heard, FRAME_MS))
  }
  /** Fills the field and presses the button so quickly that a busy app hears of both in one go. */
  async fillAndPress(text: string, button: Found) {
    const { view } = await this.#ready()
    const pressed = await (button as Search).#ready()
    this.#phone.acts.note()
    this.#phone.screen.keyboard.replace(view, text)
    await this.#phone.screen.touch(pressed.view)
  }

  async count() {
    return this.#find().length
  }
  async innerText() {
    return inOneLine(this.#textOf((await this.#one()).view))
  }
  async inputValue() {
    return this.#phone.screen.keyboard.textIn((await this.#one()).view)
  }
  async isChecked() {
    return stateOf((await this.#one()).view).isChecked
  }
  async isDisabled() {
    return stateOf((await this.#one()).view).isDisabled
  }
  async isVisible() {
    return this.#find().length > 0
  }
  async boundingBox() {
    return this.#phone.screen.placeOf((await this.#one()).view)
  }
}

/** All that can be read, each line once, with the names of what has no text in brackets. */
export const readingOf = ({ keyboard, seen }: Screen): string => {
  const lines = seen().flatMap(({ around, view }) => {
    const label = view.props["accessibilityLabel"]
    if (typeof label === "string") return `[${label}]`
    const isText = view.kind === "RCTText" && !around.some(({ kind }) => kind === "RCTText")
    return isText ? keyboard.textIn(view) : []
  })
  return lines.map(inOneLine).filter(Boolean).join(" | ")
}

/** Searches the whole screen. Every other search begins with this one. */
export const searchOn = (phone: PhoneToSearch) =>
  new Search(phone, "the screen", () => [{ view: WHOLE_SCREEN, around: [] }])
