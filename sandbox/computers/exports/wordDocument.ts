import {
  AlignmentType,
  BorderStyle,
  Document,
  HeadingLevel,
  type IRunOptions,
  LevelFormat,
  Packer,
  Paragraph,
  Table,
  TableCell,
  TableRow,
  TextRun,
  WidthType
} from "docx"
import { lexer, type Token, type Tokens } from "marked"

const FONT = { ascii: "Times New Roman", hAnsi: "Times New Roman", eastAsia: "宋体" }
const NUMBERED = "numbered"

const HEADINGS = [
  HeadingLevel.HEADING_1,
  HeadingLevel.HEADING_2,
  HeadingLevel.HEADING_3,
  HeadingLevel.HEADING_4,
  HeadingLevel.HEADING_5,
  HeadingLevel.HEADING_6
]

const runs = (tokens: ReadonlyArray<Token> = [], look: IRunOptions = {}): ReadonlyArray<TextRun> =>
  tokens.flatMap((token) => {
    switch (token.type) {
      case "strong":
        return runs(token.tokens, { ...look, bold: true })
      case "em":
        return runs(token.tokens, { ...look, italics: true })
      case "br":
        return [new TextRun({ break: 1 })]
      default:
        return "tokens" in token && token.tokens
          ? runs(token.tokens, look)
          : [new TextRun({ ...look, text: String("text" in token ? token.text : token.raw) })]
    }
  })

const list = ({ items, ordered }: Tokens.List, instance: number) =>
  items.flatMap((item) => {
    const sign = item.task ? [new TextRun(item.checked === true ? "☑ " : "☐ ")] : []
    const place = ordered
      ? { numbering: { reference: NUMBERED, level: 0, instance } }
      : item.task
        ? {}
        : { bullet: { level: 0 } }
    const [first, ...others] = item.tokens.filter(({ type }) => type !== "space" && type !== "checkbox")
    const text = first && "tokens" in first ? first.tokens : first && [first]
    return [new Paragraph({ ...place, children: [...sign, ...runs(text)] }), ...others.flatMap(block)]
  })

const table = ({ header, rows }: Tokens.Table) =>
  new Table({
    width: { size: 100, type: WidthType.PERCENTAGE },
    rows: [header, ...rows].map(
      (cells, row) =>
        new TableRow({
          tableHeader: row === 0,
          children: cells.map(
            ({ tokens }) =>
              new TableCell({ children: [new Paragraph({ children: runs(tokens, { bold: row === 0 }) })] })
          )
        })
    )
  })

const block = (token: Token, index: number): ReadonlyArray<Paragraph | Table> => {
  switch (token.type) {
    case "space":
      return []
    case "heading":
      return [new Paragraph({ heading: HEADINGS[token["depth"] - 1]!, children: runs(token.tokens) })]
    case "list":
      return list(token as Tokens.List, index)
    case "table":
      return [table(token as Tokens.Table)]
    case "blockquote":
      return [
        new Paragraph({
          indent: { left: 480 },
          border: { left: { style: BorderStyle.SINGLE, size: 12, space: 12, color: "BBBBBB" } },
          children: runs(token.tokens)
        })
      ]
    case "hr":
      return [new Paragraph({ thematicBreak: true })]
    default:
      return [new Paragraph({ children: runs("tokens" in token ? token.tokens : [token]) })]
  }
}

/** The markdown as a document that a court would take. */
export const wordDocument = (title: string, markdown: string): Promise<Buffer> =>
  Packer.toBuffer(
    new Document({
      title,
      styles: {
        default: {
          document: { run: { font: FONT, size: 24 }, paragraph: { spacing: { line: 360, after: 120 } } },
          heading1: {
            run: { font: FONT, size: 36, bold: true },
            paragraph: { alignment: AlignmentType.CENTER }
          },
          heading2: { run: { font: FONT, size: 28, bold: true } }
        }
      },
      numbering: {
        config: [
          {
            reference: NUMBERED,
            levels: [
              {
                level: 0,
                format: LevelFormat.DECIMAL,
                text: "%1.",
                style: { paragraph: { indent: { left: 480, hanging: 480 } } }
              }
            ]
          }
        ]
      },
      sections: [{ children: lexer(markdown).flatMap(block) }]
    })
  )
