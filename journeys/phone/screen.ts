import { Keyboard } from "./keyboard.ts"
import type { Emit } from "./system/network.ts"
import { drawnSize } from "./system/pictures.ts"
import { allIn, attachedIn, type Handle, type Seen, seenIn, type View } from "./view.ts"

const LINE_HEIGHT = 60
/** High enough for all rows of a list: no picture is drawn, so drawing them costs little. */
const SCROLL_HEIGHT = 20_000
export const FRAME_MS = 16

/** How soon the app's renderer draws the outcome of an event: when there is time, or as soon as the event is over. */
const PRIORITY = { unstable_DefaultEventPriority: 0, unstable_DiscreteEventPriority: 1 } as const

export interface Window {
  readonly width: number
  readonly height: number
  /** How much larger the system makes all letters. */
  readonly fontScale?: number
}

/** What is around the phone, as far as its screen shows it. */
export interface Surroundings {
  readonly window: () => Window
  readonly emit: Emit
  readonly load: (address: string) => Promise<Buffer | null>
  /** Called for each view with the role "alert". The role alone does not make a screen reader say it: the app has to. */
  readonly alert: (firstWords: string) => void
  /** The text of the QR code that the camera sees. */
  readonly codeInView: string | null
}

export interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export interface Point {
  readonly x: number
  readonly y: number
}

type TellBox = (...box: ReadonlyArray<number>) => void

const scrolls = ({ kind }: View) => kind === "RCTScrollView"

const firstWordsIn = (view: View): string => {
  for (const { props } of allIn(view)) if (typeof props["text"] === "string") return props["text"]
  return ""
}

/** Keeps what the app draws from its start to its end, without a picture of it, and passes on what a user does. */
export class Screen {
  protected readonly surroundings: Surroundings
  /** The views of each window, by its number. The app may empty a window some time after it was closed. */
  readonly #roots = new Map<number, ReadonlyArray<View>>()
  protected root: ReadonlyArray<View> = []
  #dialogs: ReadonlyArray<View> = []
  protected handle: Handle = () => {}
  protected readonly parents = new Map<number, View>()
  /** The tags of views that the app has already been told about. */
  readonly #known = new Set<number>()
  readonly #pictures = new Map<number, string>()
  /**
   * The tags of windows whose screen was covered by another one. The system closes them with their screen, and does not open them
   * again when the user comes back to it.
   */
  readonly #closed = new Set<number>()
  #topWindowTag: number | undefined
  readonly #commands: Array<() => void> = []
  #fields: ReadonlyArray<View> = []
  #isFrameDue = false
  #isTouched = false
  #priority: number = PRIORITY.unstable_DefaultEventPriority
  readonly keyboard: Keyboard

  /** A new object after every change, so that nobody need search the same screen twice. */
  state: object = {}

  constructor(surroundings: Surroundings) {
    this.surroundings = surroundings
    const handle: Handle = (...event) => {
      this.state = {}
      this.handle(...event)
    }
    this.keyboard = new Keyboard(surroundings, handle, () => this.#showSoon())
  }

  readonly seen = (): ReadonlyArray<Seen> =>
    [...this.root, ...this.#dialogs].flatMap((view) => [...seenIn(view, this.#closed)])

  /** A dialog of the system's own, above all that the app draws. */
  readonly showDialog = (dialog: View) => this.#setDialogs([...this.#dialogs, dialog])
  readonly closeDialog = (dialog: View) => this.#setDialogs(this.#dialogs.filter((shown) => shown !== dialog))

  #setDialogs(dialogs: ReadonlyArray<View>) {
    this.#dialogs = dialogs
    this.#change()
  }

  /**
   * Shows the app's drawing with the next frame. Commands such as "focus" are carried out before that, even if the app gave
   * them after drawing: a field then still has its old text.
   */
  #showSoon() {
    if (this.#isFrameDue) return
    this.#isFrameDue = true
    setTimeout(() => {
      this.#isFrameDue = false
      for (const obey of this.#commands.splice(0)) obey()
      for (const field of this.#fields) this.keyboard.show(field)
      this.keyboard.tell()
      this.state = {}
    }, FRAME_MS)
  }

  #change() {
    const tag = this.topWindow()?.tag
    if (tag !== undefined && tag !== this.#topWindowTag) this.keyboard.makeRoom()
    this.#topWindowTag = tag
    this.state = {}
  }

  /** The newest window that lies over the others: no touch gets past it. */
  readonly topWindow = (): View | undefined =>
    this.#dialogs.at(-1) ?? this.seen().findLast(({ view }) => view.kind === "ModalHostView")?.view

  /**
   * A finger that comes down on the view, and leaves it after a while. A script presses as soon as something is there. A person first
   * needs to see it, so a press counts as if it came half a second later, unless the journey says where to tap.
   */
  readonly touch = async (view: View, milliseconds = 0, at?: Point) => {
    if (view.onTouch) return view.onTouch()
    if (view.kind === "AndroidTextInput") return this.keyboard.enter(view)
    this.keyboard.tell()
    const { owner, props, tag: target } = view
    if (view.kind === "AndroidSwitch") {
      return this.handle(owner, "topChange", { target, value: props["on"] !== true })
    }
    const { x, y } = at ?? this.fingerOn(view)
    const place = { pageX: x, pageY: y, locationX: 1, locationY: 1 }
    const tell = (type: "topTouchStart" | "topTouchEnd") => {
      const timestamp = performance.now() + (at === undefined ? 500 : 0)
      const finger = { ...place, target, identifier: 0, timestamp }
      const touches = type === "topTouchStart" ? [finger] : []
      this.handle(owner, type, { ...finger, touches, changedTouches: [finger], targetTouches: touches })
    }
    tell("topTouchStart")
    if (milliseconds > 0) await new Promise((resolve) => setTimeout(resolve, milliseconds))
    tell("topTouchEnd")
  }

  /** Only `LaidOutScreen` knows what lies at a point. */
  tap(_at: Point): Promise<void> {
    return Promise.reject(new Error("Nothing has a place on this screen."))
  }

  /** Where a finger touches this view. There is no layout, so each view gets a place of its own. */
  protected fingerOn({ tag }: View): Point {
    return { x: 1, y: 100 * tag }
  }

  /** Pastes pictures into a field. What stands around it takes them, as the system's own field takes only text. */
  readonly pastePictures = (field: View, uris: ReadonlyArray<string>) => {
    const around = this.parents.get(field.tag)
    if (around?.kind !== "ViewManagerAdapter_ExpoPasteInput")
      throw new Error("Pictures cannot be pasted here.")
    this.handle(around.owner, "topPaste", { type: "images", uris })
  }

  /** The phone's way back: it closes the uppermost window. Answers whether there was one. */
  readonly closeTopWindow = (): boolean => {
    const window = this.topWindow()
    if (window === undefined) return false
    if (window.onTouch) window.onTouch()
    else this.handle(window.owner, "topRequestClose", { target: window.tag })
    return true
  }

  /** A list is as high as all its rows, and so are the views around it. */
  #heightOf(view: View): number {
    for (let around = this.parents.get(view.tag); around; around = this.parents.get(around.tag)) {
      if (scrolls(around)) return LINE_HEIGHT
    }
    return allIn(view).some(scrolls) ? SCROLL_HEIGHT : LINE_HEIGHT
  }

  /** Where a view stands within the view around it, and how large it is. */
  protected boxOf(view: View): Box {
    return { x: 0, y: 0, width: this.surroundings.window().width, height: this.#heightOf(view) }
  }

  /** Where a view stands within the window, and how large it is. */
  placeOf(view: View): Box {
    return this.boxOf(view)
  }

  /** Tells the app how large each new view is, if the app wants to know. */
  protected tellSizes(views: ReadonlyArray<View>) {
    for (const view of views) {
      if (!view.props["onLayout"] || this.#known.has(view.tag)) continue
      const layout = this.boxOf(view)
      setTimeout(() => this.handle(view.owner, "topLayout", { layout }))
    }
  }

  /** Tells the app what it wants to know of a new view, such as what a camera sees. */
  #introduce(view: View) {
    const { kind, owner, props, tag } = view
    if (this.#known.has(tag)) return
    this.#known.add(tag)
    const { alert, codeInView } = this.surroundings
    if (props["accessibilityRole"] === "alert") alert(firstWordsIn(view))
    if (kind === "ViewManagerAdapter_ExpoCamera" && codeInView !== null) {
      // Only `raw` has the whole text: `data` is shortened for people to read.
      const read = { type: "qr", data: codeInView.slice(0, 30), raw: codeInView }
      setTimeout(() => this.handle(owner, "topBarcodeScanned", read), 100)
    }
  }

  /** Fetches a picture that is new or has changed, only to tell the app whether it could be loaded. */
  async #load({ owner, props, tag }: View) {
    if (props["shouldNotifyLoadEvents"] !== true) return
    const [source] = props["source"] as ReadonlyArray<{ readonly uri?: string }>
    if (!source?.uri || this.#pictures.get(tag) === source.uri) return
    this.#pictures.set(tag, source.uri)
    const picture = await this.surroundings.load(source.uri)
    const size = picture && drawnSize(picture, props["resizeMethod"] === "none")
    if (size) this.handle(owner, "topLoad", { source: { ...size, uri: source.uri } })
    else this.handle(owner, "topError", { error: "The picture cannot be drawn." })
  }

  protected scroll({ owner }: View, _x: number, y: number) {
    const size = { width: this.surroundings.window().width, height: SCROLL_HEIGHT }
    const place = { contentOffset: { x: 0, y }, contentSize: size, layoutMeasurement: size, zoomScale: 1 }
    this.handle(owner, "topScroll", place)
  }

  protected scrollToEnd(view: View) {
    this.scroll(view, 0, 0)
  }

  readonly #measures = {
    measure: (view: View, tell: TellBox) => {
      const { height, width, x, y } = this.boxOf(view)
      const place = this.placeOf(view)
      tell(x, y, width, height, place.x, place.y)
    },
    measureInWindow: (view: View, tell: TellBox) => {
      const { height, width, x, y } = this.placeOf(view)
      tell(x, y, width, height)
    }
  }

  /** What the app may ask about the views that it has drawn. */
  readonly tree = {
    ...this.#measures,
    getBoundingClientRect: (view: View) => {
      const { height, width, x, y } = this.placeOf(view)
      return [x, y, width, height]
    },
    getParentNode: ({ tag }: View) => this.parents.get(tag)?.owner ?? null
  }

  /** The side that the app's renderer talks to. */
  readonly renderer = {
    ...this.#measures,
    registerEventHandler: (handle: Handle) => {
      this.handle = (...event) => {
        const [, type] = event
        if (type === "topTouchEnd") this.#isTouched = false
        if (!this.#isTouched && type !== "topScroll") this.#priority = PRIORITY.unstable_DiscreteEventPriority
        try {
          handle(...event)
        } finally {
          this.#priority = PRIORITY.unstable_DefaultEventPriority
          if (type === "topTouchStart") this.#isTouched = true
        }
      }
    },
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
    completeRoot: (root: number, views: ReadonlyArray<View>) => {
      this.#roots.set(root, views)
      this.root = [...this.#roots.values()].flat()
      const all = this.root.flatMap((each) => [...allIn(each)])
      this.parents.clear()
      for (const view of all) for (const { tag } of view.children) this.parents.set(tag, view)
      const attached = new Set(this.root.flatMap((each) => [...attachedIn(each)]))
      for (const view of all)
        if (view.kind === "ModalHostView" && !attached.has(view)) this.#closed.add(view.tag)
      this.tellSizes(all)
      this.#fields = all.filter(({ kind }) => kind === "AndroidTextInput")
      for (const field of this.#fields) this.keyboard.draw(field)
      for (const view of all) {
        this.#introduce(view)
        void this.#load(view)
      }
      this.#change()
      this.#showSoon()
    },
    dispatchCommand: (view: View, command: string, wanted: ReadonlyArray<unknown>) => {
      const [x, y] = wanted
      this.#commands.push(() => {
        if (command === "focus") this.keyboard.enter(view)
        if (command === "blur") this.keyboard.leave(view)
        if (command === "setTextAndSelection") this.keyboard.obey(view, wanted)
        if (command === "scrollTo") this.scroll(view, Number(x), Number(y))
        if (command === "scrollToEnd") this.scrollToEnd(view)
        // Until this event comes, the keyboard library keeps the conversation in memory.
        if (command === "synchronizeFocusedInputLayout")
          this.surroundings.emit("KeyboardController::layoutDidSynchronize")
      })
      this.#showSoon()
    },
    setNativeProps: () => {},
    sendAccessibilityEvent: () => {},
    ...PRIORITY,
    unstable_getCurrentEventPriority: () => this.#priority
  }
}
