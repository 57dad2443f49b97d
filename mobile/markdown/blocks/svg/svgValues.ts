const NUMBER = /[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/iy
const SPACE = /[ \t\n\f\r]*/y
const SEPARATOR = /[ \t\n\f\r]*,?[ \t\n\f\r]*/y
const SEPARATORS = /[ \t\n\f\r,]*/y
const FLAG = /[01]/y

/** The place after what the pattern matches at `position`, or -1. */
const after = (pattern: RegExp, text: string, position: number): number => {
  pattern.lastIndex = position
  return pattern.test(text) ? pattern.lastIndex : -1
}

export const parseSvgNumber = (text: string): number | null => {
  const trimmed = text.trim()
  const value = Number(trimmed)
  return trimmed !== "" && after(NUMBER, trimmed, 0) === trimmed.length && Number.isFinite(value)
    ? value
    : null
}

/** Reads a length in pixels, as a share of the drawing such as "50%", or in heights of a letter such as "1.2em". */
export const parseSvgLength = (text: string): number | string | null => {
  const [, length = "", unit] = /^([^]*?)(%|em)?$/.exec(text.trim().replace(/px$/, "")) ?? []
  const value = parseSvgNumber(length)
  return value === null || unit === undefined ? value : `${value}${unit}`
}

export const parseSvgNumberList = (text: string): ReadonlyArray<number> | null => {
  const numbers: Array<number> = []
  let position = after(SEPARATORS, text, 0)
  while (position < text.length) {
    const end = after(NUMBER, text, position)
    const value = end < 0 ? Number.NaN : Number(text.slice(position, end))
    if (!Number.isFinite(value)) return null
    numbers.push(value)
    position = after(SEPARATORS, text, end)
  }
  return numbers
}

/** How many numbers follow each command of a path. */
const PATH_ARGUMENTS: Readonly<Record<string, number>> = {
  m: 2,
  l: 2,
  t: 2,
  h: 1,
  v: 1,
  c: 6,
  s: 4,
  q: 4,
  a: 7,
  z: 0
}

/** The fourth and fifth argument of an arc may be written without anything between them and the next. */
const isArcFlag = (command: string, argument: number) => command === "a" && (argument === 3 || argument === 4)

/** One command of a path, such as ["L", 10, 20]. */
export type PathCommand = readonly [letter: string, ...values: ReadonlyArray<number>]

export const readPathData = (data: string): ReadonlyArray<PathCommand> | null => {
  const commands: Array<PathCommand> = []
  let position = after(SPACE, data, 0)
  if (data.charAt(position).toLowerCase() !== "m") return null
  let letter = ""
  while (position < data.length) {
    const next = data.charAt(position)
    if (Object.hasOwn(PATH_ARGUMENTS, next.toLowerCase())) {
      letter = next
      position = after(SPACE, data, position + 1)
    } else if (letter === "z" || letter === "Z") return null
    // More numbers after a move are lines: "M0 0 5 5" draws one to 5, 5.
    else if (letter === "m" || letter === "M") letter = letter === "m" ? "l" : "L"
    const command = letter.toLowerCase()
    const count = PATH_ARGUMENTS[command]!
    const values: Array<number> = []
    while (values.length < count) {
      if (values.length > 0) position = after(SEPARATOR, data, position)
      const end = after(isArcFlag(command, values.length) ? FLAG : NUMBER, data, position)
      if (end < 0) return null
      values.push(Number(data.slice(position, end)))
      position = end
    }
    commands.push([letter, ...values])
    position = after(count === 0 ? SPACE : SEPARATOR, data, position)
  }
  return commands
}

export const isValidPathData = (data: string): boolean => readPathData(data) !== null

const TRANSFORM = /[ \t\n\f\r,]*([A-Za-z]+)[ \t\n\f\r]*\(([^)]*)\)[ \t\n\f\r,]*/y

/** How many numbers each function of a transform may have. */
const TRANSFORM_ARGUMENTS: Readonly<Record<string, ReadonlyArray<number>>> = {
  matrix: [6],
  translate: [1, 2],
  scale: [1, 2],
  rotate: [1, 3],
  skewX: [1],
  skewY: [1]
}

export const isValidTransform = (text: string): boolean => {
  let position = 0
  while (position < text.length) {
    TRANSFORM.lastIndex = position
    const [, name = "", values = ""] = TRANSFORM.exec(text) ?? []
    const counts = Object.hasOwn(TRANSFORM_ARGUMENTS, name) ? TRANSFORM_ARGUMENTS[name] : undefined
    const numbers = parseSvgNumberList(values)
    if (counts === undefined || numbers === null || !counts.includes(numbers.length)) return false
    position = TRANSFORM.lastIndex
  }
  return text !== ""
}
