import type { LineIconElement } from "./iconShapes"
import { LINE_ICON_BODIES, type LineIconName } from "./lineIconBodies"

const ATTRIBUTES: Readonly<Partial<Record<keyof LineIconElement, string>>> = {
  strokeWidth: "stroke-width",
  strokeLinecap: "stroke-linecap",
  strokeLinejoin: "stroke-linejoin"
}

/** The icon as a data URL, for places that take the address of a picture and no view. */
export const lineIconUri = (name: LineIconName, color: string): string => {
  const { els, viewBox } = LINE_ICON_BODIES[name]
  const shapes = els.map(({ t, ...attributes }) => {
    const written = Object.entries(attributes).map(
      ([key, value]) => `${ATTRIBUTES[key as keyof LineIconElement] ?? key}="${value}"`
    )
    return `<${t} ${written.join(" ")}/>`
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox}" color="${color}">${shapes.join("")}</svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
