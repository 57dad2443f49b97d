import { cutText } from "../../../theme/text/cutText"
import { RICH_BLOCK_MAX_TEXT } from "../limits"
import { parseXml, type XmlElement, XmlSyntaxError } from "./parseXml"
import { parseViewBox, type SvgProps, svgPropsOf } from "./svgAttributes"

/** The elements that are drawn. Any other is left out with everything inside it. */
const ELEMENTS = {
  g: "g",
  path: "path",
  rect: "rect",
  circle: "circle",
  ellipse: "ellipse",
  line: "line",
  polyline: "polyline",
  polygon: "polygon",
  text: "text",
  tspan: "tspan",
  defs: "defs",
  marker: "marker",
  clippath: "clipPath"
} as const

export type SvgElementName = (typeof ELEMENTS)[keyof typeof ELEMENTS]

export interface RichSvgElement {
  readonly name: SvgElementName
  readonly props: SvgProps
  /** The element's classes, which choose its colours. */
  readonly classes: ReadonlyArray<string>
  readonly children: ReadonlyArray<RichSvgNode>
}

/** A string occurs only inside a text element. */
export type RichSvgNode = RichSvgElement | string

export interface SanitizedRichSvg {
  readonly viewBox: readonly [x: number, y: number, width: number, height: number]
  /** What the drawing shows, as the agent puts it. */
  readonly label: string | null
  readonly root: RichSvgElement
}

/** The most elements of a drawing, its "svg" element included. Any further element is left out. */
export const RICH_SVG_MAX_ELEMENTS = 600

/** How deep elements may be nested: each level is a nested call when they are drawn. */
const DEEPEST = 32

/** The longest text in a drawing, with all its parts. */
const RICH_SVG_MAX_TEXT = RICH_BLOCK_MAX_TEXT

const attributeValue = ({ attributes }: XmlElement, name: string): string | null =>
  [...attributes].find(([key]) => key.toLowerCase() === name)?.[1].trim() ?? null

const svgClassList = (element: XmlElement): ReadonlyArray<string> =>
  (attributeValue(element, "class") ?? "").split(/[ \t\n\r]+/).filter((name) => name !== "")

/** Line breaks and indentation of the markup are no part of a text. */
const normalizeSvgTextNodes = (children: ReadonlyArray<RichSvgNode>): ReadonlyArray<RichSvgNode> => {
  const parts: Array<RichSvgNode> = []
  for (const child of children) {
    const before = parts.at(-1)
    // A comment, or what is left out, may stand in the middle of a text.
    if (typeof child === "string" && typeof before === "string") parts[parts.length - 1] = before + child
    else parts.push(child)
  }
  return parts
    .map((part, index) => {
      if (typeof part !== "string") return part
      const text = part.replace(/[ \t\n\f\r]+/g, " ")
      const begun = index === 0 ? text.trimStart() : text
      return index === parts.length - 1 ? begun.trimEnd() : begun
    })
    .filter((part) => part !== "")
}

class SvgReader {
  #elements = 1
  #hasShape = false

  get hasShape() {
    return this.#hasShape
  }

  /** `room` is what is left of the text that the element stands in, or null outside texts. */
  readChildren(parent: XmlElement, room: { left: number } | null, depth = 1): ReadonlyArray<RichSvgNode> {
    const children: Array<RichSvgNode> = []
    for (const child of parent.children) {
      if (typeof child !== "string") {
        const element = this.#readElement(child, room, depth)
        if (element !== null) children.push(element)
      } else if (room !== null) {
        const text = cutText(child, room.left)
        room.left -= text.length
        children.push(text)
      }
    }
    return room === null ? children : normalizeSvgTextNodes(children)
  }

  #readElement(element: XmlElement, room: { left: number } | null, depth: number): RichSvgElement | null {
    const key = element.name.toLowerCase()
    if (!Object.hasOwn(ELEMENTS, key) || this.#elements === RICH_SVG_MAX_ELEMENTS || depth > DEEPEST)
      return null
    const name = ELEMENTS[key as keyof typeof ELEMENTS]
    const props = svgPropsOf(name, element.attributes)
    if (props === null) return null
    this.#elements++
    this.#hasShape ||= !["g", "tspan", "defs", "marker", "clipPath"].includes(name)
    const ownRoom = name === "text" ? { left: RICH_SVG_MAX_TEXT } : null
    return {
      name,
      props,
      classes: svgClassList(element),
      children: this.readChildren(element, room ?? ownRoom, depth + 1)
    }
  }
}

/** Reads a drawing, and keeps only what is safe to draw. Null if the markup is no drawing, or shows nothing. */
export const sanitizeRichSvg = (markup: string): SanitizedRichSvg | null => {
  let drawing: XmlElement
  try {
    drawing = parseXml(markup.trim())
  } catch (error) {
    if (error instanceof XmlSyntaxError) return null
    throw error
  }
  const viewBox = parseViewBox(drawing.attributes.get("viewBox") ?? "")
  if (drawing.name.toLowerCase() !== "svg" || viewBox === null) return null
  const reader = new SvgReader()
  const children = reader.readChildren(drawing, null)
  if (!reader.hasShape) return null
  return {
    viewBox,
    label: attributeValue(drawing, "aria-label"),
    root: { name: "g", props: {}, classes: svgClassList(drawing), children }
  }
}

const textOf = (node: RichSvgNode): string =>
  typeof node === "string" ? node : node.children.map(textOf).join("")

const textsIn = (node: RichSvgNode): ReadonlyArray<string> => {
  if (typeof node === "string") return []
  return node.name === "text" ? [textOf(node)] : node.children.flatMap(textsIn)
}

/** For screen readers: what the drawing shows, and what is written in it. */
export const spokenDrawing = ({ label, root }: SanitizedRichSvg): string => {
  const words = textsIn(root).filter((text) => text.trim() !== "")
  return [label || "示意图", words.join("，")].filter((part) => part !== "").join("：")
}
