import {
  AlignmentType,
  BorderStyle,
  Document,
  HeadingLevel,
  ImageRun,
  LineRuleType,
  Packer,
  Paragraph,
  type ParagraphChild,
  Table,
  TableCell,
  TableRow,
  TextRun,
  WidthType
} from "docx"
import type { DocumentBlock, Words } from "./documentBlocks.ts"
import type { Picture } from "./pictures.ts"

const FONT = { ascii: "Times New Roman", hAnsi: "Times New Roman", eastAsia: "宋体" }

/** In twentieths of a point. */
const INDENT = 480

/** What a page has room for, in points of a screen. */
const ROOM = { width: 600, height: 760 }

const HEADINGS = [
  HeadingLevel.HEADING_1,
  HeadingLevel.HEADING_2,
  HeadingLevel.HEADING_3,
  HeadingLevel.HEADING_4,
  HeadingLevel.HEADING_5,
  HeadingLevel.HEADING_6
]

const runs = (words: ReadonlyArray<Words>, isHeader = false): ReadonlyArray<TextRun> =>
  words.flatMap(({ isBold = isHeader, isItalic, isStruck, text }) =>
    text.split("\n").map(
      (line, index) =>
        new TextRun({
          text: line,
          // What is not said, the paragraph's own look decides.
          ...(isBold && { bold: true }),
          ...(isItalic && { italics: true }),
          ...(isStruck && { strike: true }),
          ...(index > 0 && { break: 1 })
        })
    )
  )

/** Word draws an image as it is stored, and turns it then. */
const TURNS = {
  1: {},
  2: { flip: { horizontal: true } },
  3: { rotation: 180 },
  4: { flip: { vertical: true } },
  5: { rotation: 90, flip: { vertical: true } },
  6: { rotation: 90 },
  7: { rotation: 270, flip: { vertical: true } },
  8: { rotation: 270 }
} as const

const image = ({ bytes, format, height, turn, width }: Picture): ImageRun => {
  const scale = Math.min(1, ROOM.width / width, ROOM.height / height)
  const seen = { width: Math.round(width * scale), height: Math.round(height * scale) }
  const size = turn >= 5 ? { width: seen.height, height: seen.width } : seen
  return new ImageRun({
    type: format === "png" ? "png" : "jpg",
    data: bytes,
    transformation: { ...size, ...TURNS[turn] }
  })
}

const table = (rows: Extract<DocumentBlock, { kind: "table" }>["rows"], indent: number) =>
  new Table({
    indent: { size: indent, type: WidthType.DXA },
    width: { size: 100, type: WidthType.PERCENTAGE },
    rows: rows.map(
      (cells, row) =>
        new TableRow({
          tableHeader: row === 0,
          children: cells.map(
            (words) => new TableCell({ children: [new Paragraph({ children: runs(words, row === 0) })] })
          )
        })
    )
  })

const QUOTE_LINE = { left: { style: BorderStyle.SINGLE, size: 12, space: 12, color: "BBBBBB" } }

const drawn = (block: DocumentBlock): ReadonlyArray<Paragraph | Table> => {
  const { depth, isQuoted, marker } = block
  const left = INDENT * (depth + (isQuoted ? 1 : 0))
  // Word makes one table of two that follow each other.
  if (block.kind === "table") return [table(block.rows, left), new Paragraph({})]
  if (block.kind === "rule") return [new Paragraph({ thematicBreak: true })]
  const content: ReadonlyArray<ParagraphChild> =
    block.kind === "picture" ? [image(block.picture)] : runs(block.words)
  return [
    new Paragraph({
      ...(block.kind === "heading" && { heading: HEADINGS[block.level - 1]! }),
      ...(left > 0 && { indent: { left, ...(marker !== undefined && { hanging: INDENT }) } }),
      ...(isQuoted && { border: QUOTE_LINE }),
      children: [...(marker === undefined ? [] : [new TextRun(`${marker}\t`)]), ...content]
    })
  ]
}

/** A document that a court would take. */
export const wordDocument = (title: string, blocks: ReadonlyArray<DocumentBlock>): Promise<Buffer> =>
  Packer.toBuffer(
    new Document({
      title,
      styles: {
        default: {
          document: {
            run: { font: FONT, size: 24 },
            paragraph: { spacing: { line: 360, lineRule: LineRuleType.AUTO, after: 120 } }
          },
          heading1: {
            run: { font: FONT, size: 36, bold: true },
            paragraph: { alignment: AlignmentType.CENTER }
          },
          heading2: { run: { font: FONT, size: 28, bold: true } }
        }
      },
      sections: [{ children: blocks.flatMap(drawn) }]
    })
  )
