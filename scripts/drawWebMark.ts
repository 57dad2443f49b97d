/**
 * Draws the sign that stands before links into the web, as a typeface with one character. Run it after a change of the
 * drawing below:
 *
 *     npx node scripts/drawWebMark.ts
 *
 * The character is a no-break space. So a copied text has a space there, and not a sign that means nothing elsewhere, and
 * screen readers pass over it. Browsers need no typeface for that.
 */
import { writeFileSync } from "node:fs"
import { createRequire } from "node:module"
import { join } from "node:path"
import { withPackages } from "./withPackages.ts"

const FAMILY = "VeskoraWebMark"
const BLANK = 0xa0

/** Measures of the sign, in thousandths of the letters' size. */
const MIDDLE = { x: 330, y: 360 }
const WIDTH = 700
const RING = { outer: 250, inner: 195 }
const DOT = 115

/** How far a curve's handles reach for a quarter of a circle. */
const HANDLE = 0.5523

interface Path {
  readonly moveTo: (x: number, y: number) => void
  readonly curveTo: (x1: number, y1: number, x2: number, y2: number, x: number, y: number) => void
  readonly close: () => void
}

/** Adds a circle that runs against the clock (1) or with it (-1). Within another circle, the latter is a hole. */
const addCircle = (path: Path, radius: number, turn: 1 | -1) => {
  const { x, y } = MIDDLE
  const at = (right: number, up: number): [number, number] => [x + right * radius, y + turn * up * radius]
  path.moveTo(...at(1, 0))
  path.curveTo(...at(1, HANDLE), ...at(HANDLE, 1), ...at(0, 1))
  path.curveTo(...at(-HANDLE, 1), ...at(-1, HANDLE), ...at(-1, 0))
  path.curveTo(...at(-1, -HANDLE), ...at(-HANDLE, -1), ...at(0, -1))
  path.curveTo(...at(HANDLE, -1), ...at(1, -HANDLE), ...at(1, 0))
  path.close()
}

await withPackages(["opentype.js@1.3.4"], async (folder) => {
  const { Font, Glyph, Path } = createRequire(join(folder, "opentype.js"))("opentype.js")
  const path = new Path()
  addCircle(path, RING.outer, 1)
  addCircle(path, RING.inner, -1)
  addCircle(path, DOT, 1)
  const glyphs = [
    new Glyph({ name: ".notdef", advanceWidth: WIDTH, path: new Path() }),
    new Glyph({ name: "nbspace", unicode: BLANK, advanceWidth: WIDTH, path })
  ]
  const font = new Font({
    familyName: FAMILY,
    styleName: "Regular",
    unitsPerEm: 1000,
    ascender: 880,
    descender: -120,
    glyphs
  })
  const file = join(import.meta.dirname, `../mobile/assets/${FAMILY}.otf`)
  writeFileSync(file, Buffer.from(font.toArrayBuffer()))
})
