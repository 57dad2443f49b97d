// Where two classes set the same property the later one stays, so that a caller's class wins over a component's own. A
// general table of all classes there are would be a tenth of what is loaded before the first picture: here stand those
// families that the app uses.

type Properties = string | ((value: string) => string)

const on = (family: string, places: string) =>
  places
    .split(" ")
    .map((place) => `${family}-${place}`)
    .join(" ")

const ALL_SIDES = "t r b l s e"
const SIDES: Readonly<Record<string, string>> = {
  x: "r l",
  y: "t b",
  t: "t",
  r: "r",
  b: "b",
  l: "l",
  s: "s",
  e: "e"
}
const CORNERS: Readonly<Record<string, string>> = { t: "tl tr", r: "tr br", b: "br bl", l: "tl bl" }

const spacing = (family: string): Readonly<Record<string, Properties>> => ({
  [family]: on(family, ALL_SIDES),
  ...Object.fromEntries(Object.entries(SIDES).map(([side, sides]) => [family + side, on(family, sides)]))
})

const oneOf = (names: string, property: string, otherwise: string) => {
  const set = new Set(names.split(" "))
  return (value: string) => (set.has(value) ? property : otherwise)
}

const head = (value: string) => value.split("-", 1)[0]!
const isWidth = (value: string) => value === "" || /^\[?\d/.test(value)

const border = (value: string): string => {
  const side = head(value)
  const sides = SIDES[side]
  const rest = sides === undefined ? value : value.slice(side.length + 1)
  if (rest === "continuous" || rest === "circular") return "border-curve"
  if (rest === "collapse" || rest === "separate") return "border-collapse"
  if (rest === "solid" || rest === "dashed" || rest === "dotted") return "border-style"
  return on(isWidth(rest) ? "border-width" : "border-colour", sides ?? ALL_SIDES)
}

const SIZES = "3xs 2xs xs sm base md lg xl 2xl 3xl 4xl 5xl 6xl 7xl 8xl 9xl"
const textSize = oneOf(SIZES, "text-size leading", "")
const textAlign = oneOf("left center right justify start end", "text-align", "")

/** Families that each set one property, whatever their value. */
const SIMPLE =
  "w h bg opacity z items justify self content aspect leading tracking basis grow shrink accent whitespace scale"

/** The properties that a class sets, by its part before the first hyphen: "px" for "px-4" sets the padding left and right. */
const FAMILIES: Readonly<Record<string, Properties>> = {
  ...Object.fromEntries(SIMPLE.split(" ").map((family) => [family, family])),
  ...spacing("p"),
  ...spacing("m"),
  inset: (value) => on("inset", SIDES[head(value)] ?? ALL_SIDES),
  top: "inset-t",
  right: "inset-r",
  bottom: "inset-b",
  left: "inset-l",
  rounded: (value) => {
    const corner = head(value)
    const isCorner = /^(?:tl|tr|bl|br)$/.test(corner)
    return on("rounded", isCorner ? corner : (CORNERS[corner] ?? "tl tr br bl"))
  },
  border,
  text: (value) =>
    textSize(value) || textAlign(value) || (/^\[\d/.test(value) ? "text-size leading" : "text-colour"),
  line: "text-decoration",
  underline: "text-decoration",
  font: (value) =>
    /(?:^|-)(?:light|normal|medium|semibold|bold)$/.test(value) ? "font-weight" : "font-family",
  size: "size w h",
  min: (value) => `min-${value[0]}`,
  max: (value) => `max-${value[0]}`,
  gap: (value) => (/^[xy]-/.test(value) ? `gap-${value[0]}` : "gap gap-x gap-y"),
  flex: (value) => {
    if (value === "") return "display"
    if (/^(?:row|col)/.test(value)) return "flex-direction"
    return value.endsWith("wrap") ? "flex-wrap" : "flex basis grow shrink"
  },
  hidden: "display",
  inline: "display",
  absolute: "position",
  relative: "position",
  fixed: "position",
  overflow: (value) => (/^[xy]-/.test(value) ? `overflow-${value[0]}` : "overflow overflow-x overflow-y"),
  shadow: oneOf(`${SIZES} none`, "shadow", "shadow-colour")
}

/** A class with a prefix, or with a "!", sets properties of its own: "active:bg-subtle" does not replace "bg-card". */
const propertiesOf = (token: string): ReadonlyArray<string> => {
  const colon = token.startsWith("[") ? -1 : token.lastIndexOf(":")
  const name = token.slice(token[colon + 1] === "-" ? colon + 2 : colon + 1)
  const family = head(name)
  const properties = Object.hasOwn(FAMILIES, family) ? FAMILIES[family]! : name
  const set = typeof properties === "string" ? properties : properties(name.slice(family.length + 1))
  const prefix = token.slice(0, colon + 1) + (token.endsWith("!") ? "!" : "")
  return set.split(" ").map((property) => prefix + property)
}

const known = new Map<string, ReadonlyArray<string>>()
const setBy = (token: string): ReadonlyArray<string> => {
  const set = known.get(token) ?? propertiesOf(token)
  known.set(token, set)
  return set
}

const joined = new Map<string, string>()

/** Joins class lists in order, skipping what is false or absent. */
export const joinClasses = (...lists: ReadonlyArray<string | false | null | undefined>): string => {
  const text = lists.filter(Boolean).join(" ")
  const before = joined.get(text)
  if (before !== undefined) return before
  const taken = new Set<string>()
  const kept: Array<string> = []
  for (const token of text.split(" ").toReversed()) {
    const set = setBy(token)
    // A class is dropped only if later ones set everything that it sets.
    if (token === "" || set.every((property) => taken.has(property))) continue
    for (const property of set) taken.add(property)
    kept.push(token)
  }
  const result = kept.toReversed().join(" ")
  joined.set(text, result)
  return result
}
