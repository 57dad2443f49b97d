/** What the app asks the system to draw: a view, a text, a field. */
export interface View {
  readonly tag: number
  readonly kind: string
  readonly props: Readonly<Record<string, unknown>>
  readonly children: Array<View>
  /** The app's own name for the view, to which events go. The system's own views have none. */
  readonly owner?: unknown
  /** What the system's own view does when it is touched. */
  readonly onTouch?: () => unknown
}

/** Tells the app of something that was done to one of its views. */
export type Handle = (owner: unknown, type: string, event: object) => void

/** A view that can be seen, and those around it, from the inside out. */
export interface Seen {
  readonly view: View
  readonly around: ReadonlyArray<View>
}

/** Stands around everything that can be seen, so that a search can begin with the whole screen. */
export const WHOLE_SCREEN: View = { tag: 0, kind: "Screen", props: {}, children: [] }

export function* allIn(view: View): Generator<View> {
  yield view
  for (const child of view.children) yield* allIn(child)
}

/** Of the screens that lie one upon the other, the system shows the last, and what shines through it. */
export const viewsShown = ({ children, kind }: View): ReadonlyArray<View> => {
  if (kind !== "RNSScreenStack") return children
  const lowest = children.findLastIndex(
    ({ props }) => !String(props["stackPresentation"]).startsWith("transparent")
  )
  return children.slice(Math.max(0, lowest))
}

/** All views within this one, without those on a screen that another one covers. */
export function* attachedIn(view: View): Generator<View> {
  yield view
  for (const child of viewsShown(view)) yield* attachedIn(child)
}

/** All views within this one that can be seen. `closed`: the tags of windows that the system has closed by itself. */
export function* seenIn(
  view: View,
  closed: ReadonlySet<number>,
  around: ReadonlyArray<View> = [WHOLE_SCREEN]
): Generator<Seen> {
  if (closed.has(view.tag) || view.props["display"] === "none" || view.props["opacity"] === 0) return
  yield { view, around }
  for (const child of viewsShown(view)) yield* seenIn(child, closed, [view, ...around])
}
