import Yoga, {
  Align,
  Direction,
  Display,
  Edge,
  Errata,
  FlexDirection,
  Gutter,
  Justify,
  MeasureMode,
  type Node,
  Overflow,
  PositionType,
  Wrap
} from "yoga-layout"
import type { Box, Window } from "../screen.ts"
import type { View } from "../view.ts"
import {
  type CharacterWidth,
  type Line,
  linesOf,
  type Run,
  runsOf,
  runsOfField,
  systemLetters
} from "./lines.ts"

export interface LaidOut extends Box {
  /** The lines of a text or a field. They begin at the upper left corner of `inside`. */
  readonly lines?: ReadonlyArray<Line>
  readonly inside: Box
}

type Length = number | `${number}%`
type Apply<Value> = (node: Node, value: Value) => void

const EDGES = {
  "": Edge.All,
  Horizontal: Edge.Horizontal,
  Vertical: Edge.Vertical,
  Inline: Edge.Horizontal,
  Block: Edge.Vertical,
  Top: Edge.Top,
  Bottom: Edge.Bottom,
  Left: Edge.Left,
  Right: Edge.Right,
  Start: Edge.Start,
  End: Edge.End,
  InlineStart: Edge.Start,
  InlineEnd: Edge.End,
  BlockStart: Edge.Top,
  BlockEnd: Edge.Bottom
}

const PLACES = {
  inset: Edge.All,
  insetInline: Edge.Horizontal,
  insetBlock: Edge.Vertical,
  insetInlineStart: Edge.Start,
  insetInlineEnd: Edge.End,
  insetBlockStart: Edge.Top,
  insetBlockEnd: Edge.Bottom,
  top: Edge.Top,
  bottom: Edge.Bottom,
  left: Edge.Left,
  right: Edge.Right,
  start: Edge.Start,
  end: Edge.End
}

const ALIGN = {
  auto: Align.Auto,
  "flex-start": Align.FlexStart,
  center: Align.Center,
  "flex-end": Align.FlexEnd,
  stretch: Align.Stretch,
  baseline: Align.Baseline,
  "space-between": Align.SpaceBetween,
  "space-around": Align.SpaceAround,
  "space-evenly": Align.SpaceEvenly
}
const JUSTIFY = {
  "flex-start": Justify.FlexStart,
  center: Justify.Center,
  "flex-end": Justify.FlexEnd,
  "space-between": Justify.SpaceBetween,
  "space-around": Justify.SpaceAround,
  "space-evenly": Justify.SpaceEvenly
}
const DIRECTION = {
  column: FlexDirection.Column,
  "column-reverse": FlexDirection.ColumnReverse,
  row: FlexDirection.Row,
  "row-reverse": FlexDirection.RowReverse
}
const WRAP = { nowrap: Wrap.NoWrap, wrap: Wrap.Wrap, "wrap-reverse": Wrap.WrapReverse }
const POSITION = {
  absolute: PositionType.Absolute,
  relative: PositionType.Relative,
  static: PositionType.Static
}
const OVERFLOW = { visible: Overflow.Visible, hidden: Overflow.Hidden, scroll: Overflow.Scroll }
const DISPLAY = { none: Display.None, flex: Display.Flex, contents: Display.Contents }

/** One style for each edge, such as `paddingTop` and `paddingHorizontal`. */
const eachEdge = <Value>(
  name: string,
  edges: Readonly<Record<string, Edge>>,
  apply: (node: Node, edge: Edge, value: Value) => void
) =>
  Object.fromEntries(
    Object.entries(edges).map(([edge, of]): [string, Apply<Value>] => [
      name.replace("*", edge),
      (node, value) => apply(node, of, value)
    ])
  )

/** What the app may say of a view's size and place, as the system's engine for layout takes it. */
const STYLES: Readonly<Record<string, Apply<never>>> = {
  width: (node, value: Length | "auto") => node.setWidth(value),
  height: (node, value: Length | "auto") => node.setHeight(value),
  minWidth: (node, value: Length) => node.setMinWidth(value),
  minHeight: (node, value: Length) => node.setMinHeight(value),
  maxWidth: (node, value: Length) => node.setMaxWidth(value),
  maxHeight: (node, value: Length) => node.setMaxHeight(value),
  aspectRatio: (node, value: number | string) =>
    node.setAspectRatio(value === "auto" ? undefined : Number(value)),
  ...eachEdge("margin*", EDGES, (node, edge, value: Length | "auto") => node.setMargin(edge, value)),
  ...eachEdge("padding*", EDGES, (node, edge, value: Length) => node.setPadding(edge, value)),
  ...eachEdge("border*Width", EDGES, (node, edge, value: number) => node.setBorder(edge, value)),
  ...eachEdge("*", PLACES, (node, edge, value: Length) => node.setPosition(edge, value)),
  flex: (node, value: number) => node.setFlex(value),
  flexGrow: (node, value: number) => node.setFlexGrow(value),
  flexShrink: (node, value: number) => node.setFlexShrink(value),
  flexBasis: (node, value: Length | "auto") => node.setFlexBasis(value),
  flexDirection: (node, value: keyof typeof DIRECTION) => node.setFlexDirection(DIRECTION[value]),
  flexWrap: (node, value: keyof typeof WRAP) => node.setFlexWrap(WRAP[value]),
  alignItems: (node, value: keyof typeof ALIGN) => node.setAlignItems(ALIGN[value]),
  alignSelf: (node, value: keyof typeof ALIGN) => node.setAlignSelf(ALIGN[value]),
  alignContent: (node, value: keyof typeof ALIGN) => node.setAlignContent(ALIGN[value]),
  justifyContent: (node, value: keyof typeof JUSTIFY) => node.setJustifyContent(JUSTIFY[value]),
  gap: (node, value: number) => node.setGap(Gutter.All, value),
  rowGap: (node, value: number) => node.setGap(Gutter.Row, value),
  columnGap: (node, value: number) => node.setGap(Gutter.Column, value),
  position: (node, value: keyof typeof POSITION) => node.setPositionType(POSITION[value]),
  overflow: (node, value: keyof typeof OVERFLOW) => node.setOverflow(OVERFLOW[value]),
  display: (node, value: keyof typeof DISPLAY) => node.setDisplay(DISPLAY[value])
}

/** What the system's own views have where the app says nothing else. */
const SYSTEM_STYLES: Readonly<Record<string, object>> = {
  AndroidSwitch: { width: 52, height: 28 },
  AndroidTextInput: { paddingHorizontal: 4, paddingVertical: 10.5 }
}

const applyStyles = (node: Node, styles: object) => {
  for (const [name, value] of Object.entries(styles)) if (value != null) STYLES[name]?.(node, value as never)
}

const config = Yoga.Config.create()
config.setUseWebDefaults(false)
config.setErrata(Errata.All)
config.setPointScaleFactor(3)

const within = (wanted: number, room: number, mode: MeasureMode) =>
  mode === MeasureMode.Exactly ? room : mode === MeasureMode.AtMost ? Math.min(wanted, room) : wanted

/** Rounding must not cost a text its last character. */
const ROUNDING = 0.4

/** Phones shrink a text with `adjustsFontSizeToFit` as far as this, whatever limit the app sets. */
const SMALLEST_FIT = 0.3

const shrunk =
  (scale: number) =>
  (run: Run): Run => ({
    ...run,
    letters: { ...run.letters, fontSize: run.letters.fontSize * scale }
  })

const heightOf = (lines: ReadonlyArray<Line>) => lines.reduce((sum, { height }) => sum + height, 0)

/** How far below the middle of a line its letters stand, in units of their size. */
const BELOW_MIDDLE = 0.35

const firstBaseline = ([line]: ReadonlyArray<Line>): number =>
  line === undefined
    ? 0
    : line.height / 2 + BELOW_MIDDLE * Math.max(0, ...line.runs.map(({ letters }) => letters.fontSize))

const insideOf = (
  node: Node,
  { height, width }: { readonly width: number; readonly height: number }
): Box => {
  const taken = (edge: Edge) => node.getComputedPadding(edge) + node.getComputedBorder(edge)
  const [x, y] = [taken(Edge.Left), taken(Edge.Top)]
  return { x, y, width: width - x - taken(Edge.Right), height: height - y - taken(Edge.Bottom) }
}

/** Gives each view its place within the one around it, as phones do. */
export const layOut = (
  views: ReadonlyArray<View>,
  window: Window,
  textIn: (field: View) => string,
  widthOf: CharacterWidth
): ReadonlyMap<number, LaidOut> => {
  const boxes = new Map<number, LaidOut>()
  const letters = systemLetters(window.fontScale ?? 1)
  const windows = [views]
  const nodes: Array<{
    readonly view: View
    readonly node: Node
    readonly runs: ReadonlyArray<Run> | undefined
  }> = []

  const linesIn = ({ kind, props }: View, runs: ReadonlyArray<Run>, width: number) => {
    const isField = kind === "AndroidTextInput"
    const most = isField ? (props["multiline"] ? 0 : 1) : Number(props["numberOfLines"] ?? 0)
    const smallest = props["adjustsFontSizeToFit"] && most > 0 ? SMALLEST_FIT : 1
    for (let scale = 1; scale > smallest; scale -= 0.05) {
      const lines = linesOf(runs.map(shrunk(scale)), width + ROUNDING, 0, widthOf)
      if (lines.length <= most) return lines
    }
    return linesOf(runs, width + ROUNDING, most, widthOf)
  }

  /** Has the layout engine measure a text: its width, and the height that `part` finds for its lines. */
  const measure = (
    node: Node,
    view: View,
    runs: ReadonlyArray<Run>,
    part: (lines: ReadonlyArray<Line>) => number
  ) =>
    node.setMeasureFunc((width, widthMode, height, heightMode) => {
      const lines = linesIn(view, runs, widthMode === MeasureMode.Undefined ? Infinity : width)
      return {
        width: within(Math.max(...lines.map((line) => line.width)), width, widthMode),
        height: within(part(lines), height, heightMode)
      }
    })

  const nodeOf = (view: View, isOnBaseline = false): Node => {
    const node = Yoga.Node.create(config)
    // The system's padding is set for single edges, which would win against the app's `padding` for all edges.
    if (view.props["padding"] == null) applyStyles(node, SYSTEM_STYLES[view.kind] ?? {})
    applyStyles(node, view.props)
    const runs =
      view.kind === "RCTText"
        ? runsOf(view, letters)
        : view.kind === "AndroidTextInput"
          ? runsOfField(view, textIn(view), letters)
          : undefined
    nodes.push({ view, node, runs })
    if (runs !== undefined) {
      if (isOnBaseline) {
        // The layout engine takes the lower edge of a text for its baseline. So the text becomes two nodes, and the upper
        // one ends at the baseline of the first line.
        const [above, below] = [Yoga.Node.create(config), Yoga.Node.create(config)]
        measure(above, view, runs, firstBaseline)
        measure(below, view, runs, (lines) => heightOf(lines) - firstBaseline(lines))
        node.insertChild(above, 0)
        node.insertChild(below, 1)
      } else measure(node, view, runs, heightOf)
    } else if (view.kind !== "RNSVGSvgViewAndroid") {
      for (const child of view.children) {
        if (child.kind === "ModalHostView") windows.push(child.children)
        else
          node.insertChild(
            nodeOf(child, isOnBaseline || view.props["alignItems"] === "baseline"),
            node.getChildCount()
          )
      }
    }
    return node
  }

  for (const inWindow of windows) {
    const root = Yoga.Node.create(config)
    root.setWidth(window.width)
    root.setHeight(window.height)
    for (const [index, view] of inWindow.entries()) root.insertChild(nodeOf(view), index)
    root.calculateLayout(window.width, window.height, Direction.LTR)
    for (const { node, runs, view } of nodes.splice(0)) {
      const { height, left: x, top: y, width } = node.getComputedLayout()
      const inside = insideOf(node, { width, height })
      const lines = runs && linesIn(view, runs, inside.width)
      boxes.set(view.tag, { x, y, width, height, inside, ...(lines && { lines }) })
    }
    root.freeRecursive()
  }
  return boxes
}
