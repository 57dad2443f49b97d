import { type Box, type Point, Screen, type Surroundings } from "../screen.ts"
import type { View } from "../view.ts"
import { type LaidOut, layOut } from "./layout.ts"
import type { CharacterWidth } from "./lines.ts"

/** How far a finger moves a list between two events. */
const STEP = 200

const NOWHERE: LaidOut = { x: 0, y: 0, width: 0, height: 0, inside: { x: 0, y: 0, width: 0, height: 0 } }

/** A screen on which everything has the size and the place that a phone gives it. */
export class LaidOutScreen extends Screen {
  readonly #widthOf: CharacterWidth
  #boxes: ReadonlyMap<number, LaidOut> | undefined
  readonly #told = new Map<number, string>()
  readonly #offsets = new Map<number, { readonly x: number; readonly y: number }>()

  constructor(surroundings: Surroundings, widthOf: CharacterWidth) {
    super(surroundings)
    this.#widthOf = widthOf
  }

  get window() {
    return this.surroundings.window()
  }

  get views() {
    return this.root
  }

  /** How far the content of a view that scrolls has moved. */
  offsetOf(view: View) {
    return this.#offsets.get(view.tag) ?? { x: 0, y: 0 }
  }

  override boxOf(view: View): LaidOut {
    this.#boxes ??= layOut(this.root, this.window, this.keyboard.textIn, this.#widthOf)
    return this.#boxes.get(view.tag) ?? NOWHERE
  }

  override placeOf(view: View): Box {
    const { height, width } = this.boxOf(view)
    let [x, y] = [0, 0]
    for (let each: View | undefined = view; each; each = this.parents.get(each.tag)) {
      const box = this.boxOf(each)
      const offset = each === view ? { x: 0, y: 0 } : this.offsetOf(each)
      x += box.x - offset.x
      y += box.y - offset.y
      // A window lies over the screen, however far the list has scrolled that opened it.
      if (each.kind === "ModalHostView") break
    }
    return { x, y, width, height }
  }

  protected override fingerOn(view: View) {
    const { height, width, x, y } = this.placeOf(view)
    return { x: x + width / 2, y: y + height / 2 }
  }

  /** Touches the uppermost view there. No touch gets past a window. */
  override async tap(at: Point) {
    const seen = new Set(this.seen().map(({ view }) => view))
    const isThere = (view: View) => {
      const { height, width, x, y } = this.placeOf(view)
      return at.x >= x && at.x <= x + width && at.y >= y && at.y <= y + height
    }
    /** How high a view lies over others. One that only carries another view, such as a drag, lies as high as that. */
    const levelOf = ({ children, props }: View): number =>
      props["display"] === "contents" && children[0] ? levelOf(children[0]) : Number(props["zIndex"] ?? 0)
    const touchedIn = (views: ReadonlyArray<View>): View | undefined => {
      for (const view of views.toSorted((a, b) => levelOf(a) - levelOf(b)).toReversed()) {
        const mode = view.props["pointerEvents"]
        if (!seen.has(view) || view.kind === "ModalHostView" || mode === "none") continue
        if (view.kind === "RCTScrollView" && !isThere(view)) continue
        const inside = mode === "box-only" ? undefined : touchedIn(view.children)
        if (inside || (mode !== "box-none" && isThere(view))) return inside ?? view
      }
      return undefined
    }
    const touched = touchedIn(this.topWindow()?.children ?? this.root)
    if (touched) await this.touch(touched, 0, at)
  }

  /** Tells the app the sizes of its views once it has finished drawing, and again whenever a size has changed. */
  protected override tellSizes(views: ReadonlyArray<View>) {
    this.#boxes = undefined
    setTimeout(() => {
      for (const view of views) {
        // A list whose content has become shorter scrolls back to its new end.
        const offset = this.offsetOf(view)
        if (offset.y > 0 && offset.y > this.#farthest(view).y) this.scroll(view, offset.x, offset.y)
        if (!view.props["onLayout"]) continue
        const { height, width, x, y } = this.boxOf(view)
        const layout = { x, y, width, height }
        const told = JSON.stringify(layout)
        if (this.#told.get(view.tag) === told) continue
        this.#told.set(view.tag, told)
        this.handle(view.owner, "topLayout", { layout })
      }
    })
  }

  /** How far the content of a view that scrolls can be moved. */
  #farthest(view: View) {
    const [size, whole] = [this.boxOf(view), this.boxOf(view.children[0] ?? view)]
    return { x: Math.max(0, whole.width - size.width), y: Math.max(0, whole.height - size.height) }
  }

  protected override scroll(view: View, x: number, y: number) {
    const [content] = view.children
    if (content === undefined) return
    const [size, whole] = [this.boxOf(view), this.boxOf(content)]
    const farthest = this.#farthest(view)
    const offset = { x: Math.min(Math.max(0, x), farthest.x), y: Math.min(Math.max(0, y), farthest.y) }
    this.#offsets.set(view.tag, offset)
    this.handle(view.owner, "topScroll", {
      contentOffset: offset,
      contentSize: { width: whole.width, height: whole.height },
      layoutMeasurement: { width: size.width, height: size.height },
      zoomScale: 1
    })
  }

  protected override scrollToEnd(view: View) {
    this.scroll(view, 0, Infinity)
  }

  /** Moves the longest list by so many points, as fast as a finger does. */
  readonly drag = async (distance: number) => {
    const lengthOf = (view: View) => this.boxOf(view.children[0] ?? view).height
    const lists = this.seen().flatMap(({ view }) => (view.kind === "RCTScrollView" ? [view] : []))
    const [{ tag }] = lists.toSorted((a, b) => lengthOf(b) - lengthOf(a)) as [View]
    const step = Math.sign(distance) * STEP
    for (let moved = 0; Math.abs(moved) < Math.abs(distance); moved += step) {
      const list = this.seen().find(({ view }) => view.tag === tag)!.view
      this.scroll(list, 0, this.offsetOf(list).y + step)
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
  }

  /** Moves a slider by a step, as a screen reader's user does. */
  readonly adjust = (label: string, action: "increment" | "decrement") => {
    const slider = this.seen().find(({ view }) => view.props["accessibilityLabel"] === label)?.view
    if (slider) this.handle(slider.owner, "topAccessibilityAction", { actionName: action })
  }
}
