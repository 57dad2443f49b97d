import { lexer, type Token, type Tokens } from "marked"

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

/** Chinese characters are as wide as they are high, all others half of that. */
const widthOf = (character: string) => (character.charCodeAt(0) < 0x100 ? 0.5 : 1)

const wrapped = (text: string, size: number, indent: number): ReadonlyArray<Line> => {
  const room = (PAGE.width - 2 * PAGE.margin - indent) / size
  const lines: Array<string> = [""]
  let used = 0
  for (const character of text) {
    const width = widthOf(character)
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

/** Each page as the commands that draw it. */
const pagesOf = (lines: ReadonlyArray<Line>): ReadonlyArray<string> => {
  const pages: Array<Array<string>> = [[]]
  let y = PAGE.height - PAGE.margin
  for (const { indent, size, text } of lines) {
    if (y - size < PAGE.margin) {
      pages.push([])
      y = PAGE.height - PAGE.margin
    }
    y -= size * LINE_HEIGHT
    const code = Buffer.from(text, "utf16le").swap16().toString("hex")
    pages.at(-1)?.push(`BT /F ${size} Tf 1 0 0 1 ${PAGE.margin + indent} ${y} Tm <${code}> Tj ET`)
  }
  return pages.map((commands) => commands.join("\n"))
}

/** One of the fonts that every reader of PDF files has for Chinese, so that the file needs none of its own. */
const FONT = [
  "<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light-UniGB-UTF16-H /Encoding /UniGB-UTF16-H /DescendantFonts [4 0 R] >>",
  "<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >> /DW 1000 /W [1 95 500 814 939 500] /FontDescriptor 5 0 R >>",
  "<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>"
]

/** The markdown as a document to read and to print. */
export const pdfDocument = (markdown: string): Buffer => {
  const pages = pagesOf(lexer(markdown).flatMap(linesOf))
  const firstPage = 3 + FONT.length
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${firstPage + 2 * index} 0 R`).join(" ")}] >>`,
    ...FONT,
    ...pages.flatMap((content, index) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PAGE.width} ${PAGE.height}] /Resources << /Font << /F 3 0 R >> >> /Contents ${firstPage + 2 * index + 1} 0 R >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`
    ])
  ]
  let file = "%PDF-1.5\n"
  const offsets = objects.map((object, index) => {
    const offset = file.length
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    return `${String(offset).padStart(10, "0")} 00000 n \n`
  })
  const size = objects.length + 1
  const start = file.length
  return Buffer.from(
    `${file}xref\n0 ${size}\n0000000000 65535 f \n${offsets.join("")}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`,
    "latin1"
  )
}
