import { readdirSync } from "node:fs"
import * as path from "node:path"
import { pathToFileURL } from "node:url"
import { type View, viewsShown } from "../view.ts"
import { colourOf } from "./colour.ts"
import type { LaidOutScreen } from "./laidOutScreen.ts"
import type { LaidOut } from "./layout.ts"
import { isBold, type Letters, type Line } from "./lines.ts"
import { svgOf } from "./svg.ts"

type Props = View["props"]
type Css = Readonly<Record<string, string | number | undefined>>

const escaped = (text: string) =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll('"', "&quot;")

const block = (css: Css, inside: string): string => {
  const said = Object.entries(css).flatMap(([name, value]) =>
    value === undefined ? [] : [`${name}:${value}`]
  )
  return `<div style="${escaped(said.join(";"))}">${inside}</div>`
}

const px = (value: unknown): string | undefined =>
  value == null ? undefined : typeof value === "number" ? `${value}px` : String(value)

const FILLING: Css = { position: "absolute", inset: 0 }

const ASSETS = path.join(import.meta.dirname, "../../../mobile/assets")

/** The typefaces that are installed with the app, each under the name of its file. */
const INSTALLED = readdirSync(ASSETS).flatMap((file) => {
  const { ext, name } = path.parse(file)
  return ext === ".otf" ? [{ name, address: pathToFileURL(path.join(ASSETS, file)).href }] : []
})
const FACES = INSTALLED.map(({ address, name }) => `@font-face{font-family:${name};src:url(${address})}`)

/** Fonts that the app loads are replaced by the browser's own, with which the width of the letters was measured. */
const familyOf = ({ fontFamily = "sans-serif" }: Letters) =>
  ["monospace", "sans-serif", ...INSTALLED.map(({ name }) => name)].includes(fontFamily)
    ? fontFamily
    : fontFamily.includes("Sans")
      ? "sans-serif"
      : "serif"

const runOf = ({ letters, text }: Line["runs"][number], height: number): string => {
  const {
    backgroundColor,
    color,
    fontSize,
    fontStyle = "normal",
    letterSpacing,
    textDecorationLine
  } = letters
  const font = `${fontStyle} ${isBold(letters) ? 700 : 400} ${fontSize}px/${height}px ${familyOf(letters)}`
  const more = [
    textDecorationLine && `text-decoration:${textDecorationLine}`,
    letterSpacing && `letter-spacing:${letterSpacing}px`,
    backgroundColor !== undefined && `background:${colourOf(backgroundColor)}`
  ]
  const css = [`font:${font}`, `color:${color == null ? "#000" : colourOf(color)}`, ...more.filter(Boolean)]
  return `<span style="${css.join(";")}">${escaped(text)}</span>`
}

const linesOf = (
  { inside, lines = [] }: LaidOut,
  { kind, multiline, textAlign }: Props & { readonly kind: string }
): string => {
  const free = inside.height - lines.reduce((sum, { height }) => sum + height, 0)
  let top = inside.y + (kind === "AndroidTextInput" && !multiline ? free / 2 : 0)
  return lines
    .map(({ height, runs, width }) => {
      const rest = inside.width - width
      const left = inside.x + (textAlign === "center" ? rest / 2 : textAlign === "right" ? rest : 0)
      const css = {
        position: "absolute",
        display: "flex",
        "align-items": "baseline",
        "white-space": "pre",
        left: px(left),
        top: px(top),
        height: px(height)
      }
      top += height
      return block(css, runs.map((run) => runOf(run, height)).join(""))
    })
    .join("")
}

interface Gradient {
  readonly type: string
  readonly direction?: { readonly value: string | number }
  readonly shape?: string
  readonly size?: string | { readonly x: unknown; readonly y: unknown }
  readonly position?: Readonly<Record<string, unknown>>
  readonly colorStops: ReadonlyArray<{ readonly color: unknown; readonly position: unknown }>
}

const gradientOf = ({ colorStops, direction, position, shape, size, type }: Gradient): string => {
  const stops = colorStops.map((stop) => `${colourOf(stop.color)} ${px(stop.position) ?? ""}`)
  if (direction) {
    const { value } = direction
    return `${type}(${[typeof value === "number" ? `${value}deg` : value, ...stops].join()})`
  }
  const measure = typeof size === "object" ? `${px(size.x)} ${px(size.y)}` : `${shape} ${size}`
  const place = Object.entries(position ?? {}).map(([edge, value]) => `${edge} ${px(value)}`)
  return `${type}(${[`${measure} at ${place.toReversed().join(" ")}`, ...stops].join()})`
}

interface Shadow {
  readonly offsetX: number
  readonly offsetY: number
  readonly blurRadius?: number
  readonly spreadDistance?: number
  readonly color?: unknown
  readonly inset?: boolean
}

const shadowOf = ({ blurRadius = 0, color, inset, offsetX, offsetY, spreadDistance = 0 }: Shadow): string =>
  `${inset ? "inset " : ""}${[offsetX, offsetY, blurRadius, spreadDistance].map(px).join(" ")} ${colourOf(color)}`

const transformOf = (steps: ReadonlyArray<object>): string =>
  steps
    .flatMap((step) => Object.entries(step))
    .map(
      ([name, value]) =>
        `${name}(${name.startsWith("translate") ? [value].flat().map(px).join() : String(value)})`
    )
    .join(" ")

const list = <A>(value: unknown): ReadonlyArray<A> => (Array.isArray(value) ? value : [])

const roundedOf = (props: Props): Css => {
  const corner = (name: string) => px(props[`border${name}Radius`] ?? props["borderRadius"])
  return {
    "border-top-left-radius": corner("TopLeft"),
    "border-top-right-radius": corner("TopRight"),
    "border-bottom-left-radius": corner("BottomLeft"),
    "border-bottom-right-radius": corner("BottomRight")
  }
}

/** The border lies over the view's content: the layout has left room for it. */
const borderOf = (props: Props): string => {
  const css: Record<string, string> = {}
  for (const edge of ["Top", "Bottom", "Left", "Right"]) {
    const width = Number(props[`border${edge}Width`] ?? props["borderWidth"] ?? 0)
    const colour = props[`border${edge}Color`] ?? props["borderColor"]
    if (width > 0) {
      css[`border-${edge.toLowerCase()}`] =
        `${width}px ${String(props["borderStyle"] ?? "solid")} ${colour == null ? "#000" : colourOf(colour)}`
    }
  }
  if (Object.keys(css).length === 0) return ""
  return block({ ...FILLING, ...roundedOf(props), "box-sizing": "border-box", ...css }, "")
}

const pictureOf = (props: Props): string => {
  const [source] = list<{ readonly uri?: string }>(props["source"] ?? props["src"])
  const fit = String(props["resizeMode"] ?? "cover").replace("stretch", "fill")
  return `<img src="${escaped(source?.uri ?? "")}" style="width:100%;height:100%;object-fit:${fit}">`
}

/** What the system draws by itself within a view. */
const ownDrawing = (view: View, box: LaidOut): string => {
  const { kind, props } = view
  if (box.lines) return linesOf(box, { ...props, kind })
  if (kind === "RNSVGSvgViewAndroid") return svgOf(view)
  if (kind === "RCTImageView") return pictureOf(props)
  if (kind === "AndroidSwitch") {
    return block({ ...FILLING, "border-radius": "14px", background: props["on"] ? "#34c759" : "#bbb" }, "")
  }
  if (kind === "AndroidProgressBar") {
    return block({ ...FILLING, "border-radius": "50%", border: `2px dashed ${colourOf(props["color"])}` }, "")
  }
  return ""
}

const CLIPS = /^(?:RCTScrollView|AndroidHorizontalScrollView|AndroidTextInput)$/

const drawn = (screen: LaidOutScreen, view: View): string => {
  const { kind, props } = view
  if (props["display"] === "none") return ""
  const box = screen.boxOf(view)
  const offset = screen.offsetOf(view)
  const gradients = list<Gradient>(props["backgroundImage"] ?? props["experimental_backgroundImage"])
  const shadows = list<Shadow>(props["boxShadow"])
  const css: Css = {
    position: "absolute",
    left: px(box.x),
    top: px(box.y),
    width: px(box.width),
    height: px(box.height),
    ...roundedOf(props),
    opacity: props["opacity"] as number | undefined,
    "z-index": (props["zIndex"] as number | undefined) ?? 0,
    "background-color": colourOf(props["backgroundColor"]),
    "background-image": gradients.length > 0 ? gradients.map(gradientOf).join() : undefined,
    "box-shadow": shadows.length > 0 ? shadows.map(shadowOf).join() : undefined,
    transform: transformOf(list(props["transform"])) || undefined,
    overflow: CLIPS.test(kind) || props["overflow"] === "hidden" ? "hidden" : undefined
  }
  const children = box.lines || kind.startsWith("RNSVG") ? [] : viewsShown(view)
  const inside = children
    .map((child) => (child.kind === "ModalHostView" ? "" : drawn(screen, child)))
    .join("")
  const moved = block({ ...FILLING, left: px(-offset.x), top: px(-offset.y) }, inside)
  return block(css, ownDrawing(view, box) + moved + borderOf(props))
}

/** A page that shows in a browser what the phone would. Windows that the app has opened lie above the rest. */
export const htmlOf = (screen: LaidOutScreen): string => {
  const windows = screen.seen().flatMap(({ view }) => (view.kind === "ModalHostView" ? [view.children] : []))
  const layers = [screen.views, ...windows].map((views) =>
    block(
      { ...FILLING, overflow: "hidden", isolation: "isolate" },
      views.map((view) => drawn(screen, view)).join("")
    )
  )
  return `<!doctype html><meta charset="utf-8"><style>${FACES.join("")}</style><body style="margin:0">${layers.join("\n")}`
}
