import { lexer, type Token, type Tokens } from "marked"
import { PDFDocument } from "pdf-lib"
import { textWidth, textWriter } from "./pdfText.ts"

// A4 in points.
const PAGE = { width: 595, height: 842, margin: 64 }

const BODY_SIZE = 12
const HEADING_SIZES = [20, 16, 14, 13, 12, 12]
const LINE_HEIGHT = 1.6

interface Line {
  readonly text: string
  readonly size: number
  readonly indent: number
}

const wrapped = (text: string, size: number, indent: number): ReadonlyArray<Line> => {
  const room = (PAGE.width - 2 * PAGE.margin - indent) / size
  const lines: Array<string> = [""]
  let used = 0
  for (const character of text) {
    const width = textWidth(character, 1)
    if (character === "\n" || used + width > room) {
      lines.push("")
      used = 0
    }
    if (character === "\n") continue
    lines[lines.length - 1] += character
    used += width
  }
  return lines.map((line) => ({ text: line, size, indent }))
}

const plain = (tokens: ReadonlyArray<Token> = []): string =>
  tokens
    .map((token) => {
      if (token.type === "br") return "\n"
      return "tokens" in token && token.tokens
        ? plain(token.tokens)
        : String("text" in token ? token.text : token.raw)
    })
    .join("")

const GAP: Line = { text: "", size: BODY_SIZE / 2, indent: 0 }

const linesOf = (token: Token): ReadonlyArray<Line> => {
  switch (token.type) {
    case "space":
      return []
    case "heading":
      return [GAP, ...wrapped(plain(token.tokens), HEADING_SIZES[token["depth"] - 1]!, 0), GAP]
    case "list": {
      const { items, ordered } = token as Tokens.List
      const lines = items.flatMap((item, index) =>
        wrapped(`${ordered ? `${index + 1}.` : "•"} ${plain(item.tokens)}`, BODY_SIZE, 12)
      )
      return [...lines, GAP]
    }
    case "table": {
      const { header, rows } = token as Tokens.Table
      const lines = [header, ...rows].flatMap((cells) =>
        wrapped(cells.map(({ tokens }) => plain(tokens)).join("　"), BODY_SIZE, 0)
      )
      return [...lines, GAP]
    }
    default:
      return [...wrapped("tokens" in token ? plain(token.tokens) : token.raw, BODY_SIZE, 0), GAP]
  }
}

/** The markdown as a document to read and to print. */
export const pdfDocument = async (markdown: string): Promise<Buffer> => {
  const document = await PDFDocument.create()
  const writeOn = textWriter(document)
  const nextPage = () => writeOn(document.addPage([PAGE.width, PAGE.height]))
  let write = nextPage()
  let y = PAGE.height - PAGE.margin
  for (const { indent, size, text } of lexer(markdown).flatMap(linesOf)) {
    if (y - size < PAGE.margin) {
      write = nextPage()
      y = PAGE.height - PAGE.margin
    }
    y -= size * LINE_HEIGHT
    write(text, { x: PAGE.margin + indent, y, size })
  }
  return Buffer.from(await document.save())
}
