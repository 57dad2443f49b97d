import type { RichSvgNode, SanitizedRichSvg } from "./sanitizeRichSvg"
import { ATTRIBUTES, type SvgProps } from "./svgAttributes"

const NAMESPACE = "http://www.w3.org/2000/svg"

/** The attribute for each of React's names: "markerEnd" is written "marker-end", and "refX" stays. */
const NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries(ATTRIBUTES).map(([name, [property]]) => [property, name.includes("-") ? name : property])
)

const escaped = (text: string): string =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;")

const attribute = (name: string, value: string | number): string =>
  ` ${name}="${escaped(String(value)).replaceAll('"', "&quot;")}"`

const propAttributes = (props: SvgProps): string =>
  Object.entries(props)
    .map(([property, value]) =>
      // The phone's drawing kit has a word of its own for the usual baseline.
      attribute(
        NAMES.get(property)!,
        property === "alignmentBaseline" && value === "baseline" ? "auto" : value
      )
    )
    .join("")

const classAttribute = (classes: ReadonlyArray<string>): string =>
  classes.length === 0 ? "" : attribute("class", classes.join(" "))

const serializeNode = (node: RichSvgNode): string => {
  if (typeof node === "string") return escaped(node)
  const { children, classes, name, props } = node
  const begin = `<${name}${propAttributes(props)}${classAttribute(classes)}`
  return children.length === 0 ? `${begin}/>` : `${begin}>${children.map(serializeNode).join("")}</${name}>`
}

/** The markup of a drawing, with nothing in it but what is drawn. Read again, it is the same drawing. */
export const serializeSvg = ({ label, root, viewBox }: SanitizedRichSvg): string =>
  [
    `<svg${attribute("xmlns", NAMESPACE)}${attribute("viewBox", viewBox.join(" "))}`,
    `${classAttribute(root.classes)}${label === null ? "" : attribute("aria-label", label)}>`,
    ...root.children.map(serializeNode),
    "</svg>"
  ].join("")
