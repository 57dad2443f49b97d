import { readFileSync } from "node:fs"
import * as path from "node:path"
import type { Browser } from "playwright-core"

export interface Picture {
  /** Name of the picture's file, without its ending. */
  readonly name: string
  readonly width: number
  readonly height: number
}

/** A sheet of this size can be read without a magnifying glass. */
const SHEET = { width: 1_640, height: 1_040 }
const GAP = 10
/** A line that one piece cuts is whole on the next. */
const OVERLAP = 40

/** A high picture stands on its sheet in pieces of one height, side by side. */
const piecesOf = ({ height, ...picture }: Picture) => {
  const count = Math.max(1, Math.ceil((height - OVERLAP) / (SHEET.height - OVERLAP)))
  const step = (height - OVERLAP) / count
  return Array.from({ length: count }, (_, piece) => ({
    ...picture,
    top: piece * step,
    height: step + OVERLAP
  }))
}

/** Lays pictures out on few large ones, each under its name, and answers how many there are. */
export const layOnSheets = async (
  browser: Browser,
  folder: string,
  pictures: ReadonlyArray<Picture>
): Promise<number> => {
  const sheets: Array<Array<ReturnType<typeof piecesOf>[number]>> = []
  let room = 0
  for (const piece of pictures.flatMap(piecesOf)) {
    if (piece.width > room) {
      sheets.push([])
      room = SHEET.width
    }
    sheets.at(-1)!.push(piece)
    room -= piece.width + GAP
  }
  const page = await browser.newPage({ viewport: { ...SHEET, height: SHEET.height + 30 } })
  for (const [index, pieces] of sheets.entries()) {
    const figures = pieces.map(({ height, name, top, width }) => {
      const data = readFileSync(path.join(folder, `${name}.png`), "base64")
      return `<figure style="width: ${width}px"><figcaption>${name}</figcaption>
        <div style="height: ${height}px; background: url(data:image/png;base64,${data}) 0 -${top}px no-repeat"></div></figure>`
    })
    await page.setContent(`<style>
      body { display: flex; gap: ${GAP}px; margin: 0; background: #999; font: 15px system-ui }
      figure { margin: 0 } figcaption { height: 30px; overflow: hidden }
    </style>${figures.join("")}`)
    await page.screenshot({ path: path.join(folder, `sheet-${String(index + 1).padStart(2, "0")}.png`) })
  }
  await page.close()
  return sheets.length
}
