/** What the app asks the system to draw: a view, a text, a field. */
interface View {
  readonly tag: number
  readonly kind: string
  readonly props: Readonly<Record<string, unknown>>
  readonly children: Array<View>
  /** The app's own name for the view, to which events go. */
  readonly owner: unknown
}

type EventHandler = (owner: unknown, type: string, event: object) => void

export const WINDOW = { width: 390, height: 844 }
const LINE_HEIGHT = 60

const textOf = ({ props, children }: View): string =>
  typeof props["text"] === "string" ? props["text"] : children.map(textOf).join("")

const withAllInside = (view: View): ReadonlyArray<View> => [view, ...view.children.flatMap(withAllInside)]

/** Keeps what the app draws, without a picture of it, and passes on what a user does. */
export class Screen {
  #root: ReadonlyArray<View> = []
  #handle: EventHandler = () => {}
  readonly #measured = new Set<number>()

  /** The views that fit the words, the uppermost last. */
  #find(fits: (view: View) => boolean): View | undefined {
    return this.#root.flatMap(withAllInside).findLast(fits)
  }

  async #waitFor(what: string, fits: (view: View) => boolean): Promise<View> {
    const givingUpAt = Date.now() + 20_000
    while (Date.now() < givingUpAt) {
      const view = this.#find(fits)
      if (view !== undefined) return view
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
    throw new Error(`There is no ${what}. The screen reads: ${this.#root.map(textOf).join("")}`)
  }

  /** Waits for a line of text that has these words in it. */
  readonly reads = (words: string) =>
    this.#waitFor(`"${words}"`, (view) => view.kind === "RCTText" && textOf(view).includes(words))

  /** Waits for a button, a tab or an entry of a menu whose label begins so, and touches it. */
  readonly press = async (label: string) => {
    const { owner } = await this.#waitFor(`button "${label}"`, (view) => {
      const name = view.props["accessibilityLabel"] ?? textOf(view)
      const role = view.props["accessibilityRole"]
      return ["button", "menuitem", "tab"].includes(String(role)) && String(name).startsWith(label)
    })
    this.#handle(owner, "topClick", {})
  }

  readonly enter = async (field: string, text: string) => {
    const { owner } = await this.#waitFor(
      `field "${field}"`,
      ({ kind, props }) => kind === "AndroidTextInput" && props["accessibilityLabel"] === field
    )
    this.#handle(owner, "topFocus", {})
    this.#handle(owner, "topChange", { text, eventCount: 1 })
  }

  /** Tells each new view how large it is, as lists want to know before they draw their rows. */
  #measure() {
    for (const { tag, kind, owner, props } of this.#root.flatMap(withAllInside)) {
      if (!props["onLayout"] || this.#measured.has(tag)) continue
      this.#measured.add(tag)
      const height = kind.includes("Scroll") ? WINDOW.height : LINE_HEIGHT
      const layout = { x: 0, y: 0, width: WINDOW.width, height }
      setTimeout(() => this.#handle(owner, "topLayout", { layout }))
    }
  }

  /** The side that the app's renderer talks to. */
  readonly renderer = {
    registerEventHandler: (handle: EventHandler) => void (this.#handle = handle),
    createNode: (tag: number, kind: string, _root: number, props: object, owner: unknown): View => ({
      tag,
      kind,
      props: { ...props },
      children: [],
      owner
    }),
    cloneNode: (view: View): View => ({ ...view }),
    // The new children are appended one by one.
    cloneNodeWithNewChildren: (view: View): View => ({ ...view, children: [] }),
    cloneNodeWithNewProps: (view: View, props: object): View => ({
      ...view,
      props: { ...view.props, ...props }
    }),
    cloneNodeWithNewChildrenAndProps: (view: View, props: object): View => ({
      ...view,
      props: { ...view.props, ...props },
      children: []
    }),
    appendChild: (parent: View, child: View) => {
      parent.children.push(child)
      return parent
    },
    createChildSet: (): Array<View> => [],
    appendChildToSet: (views: Array<View>, view: View) => void views.push(view),
    completeRoot: (_root: number, views: ReadonlyArray<View>) => {
      this.#root = views
      this.#measure()
    },
    measure: (_view: View, tell: (...box: ReadonlyArray<number>) => void) =>
      tell(0, 0, WINDOW.width, WINDOW.height, 0, 0),
    measureInWindow: (_view: View, tell: (...box: ReadonlyArray<number>) => void) =>
      tell(0, 0, WINDOW.width, WINDOW.height),
    dispatchCommand: () => {},
    setNativeProps: () => {},
    sendAccessibilityEvent: () => {},
    unstable_getCurrentEventPriority: () => 32,
    unstable_DefaultEventPriority: 32
  }
}
