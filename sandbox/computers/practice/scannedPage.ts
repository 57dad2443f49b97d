import { crc32, deflateSync } from "node:zlib"

const WIDTH = 620
const HEIGHT = 877
const MARGIN = 70
const LINE = 34

const chunk = (type: string, data: Buffer): Buffer => {
  const named = Buffer.concat([Buffer.from(type, "latin1"), data])
  const framed = Buffer.alloc(named.length + 8)
  framed.writeUInt32BE(data.length, 0)
  named.copy(framed, 4)
  framed.writeUInt32BE(crc32(named), named.length + 4)
  return framed
}

/** Where ink is: words of uneven length on lines, as one sees a page from afar. */
const isInk = (x: number, y: number, seed: number): boolean => {
  const line = Math.floor((y - MARGIN) / LINE)
  const height = (y - MARGIN) % LINE
  const end = WIDTH - MARGIN - ((line * 97 + seed * 31) % 5 === 0 ? 260 : 0)
  const isWithin = x > MARGIN && x < end && y > MARGIN && y < HEIGHT - 2 * MARGIN && height > 9 && height < 25
  return isWithin && (x * 7 + line * 13 + seed) % 23 > 5 && (x + height * 3) % 4 !== 0
}

/** A PNG image that looks like the scan of a page. Pages of different seeds differ. */
export const scannedPage = (seed: number): Uint8Array => {
  const rows = Buffer.alloc((WIDTH + 1) * HEIGHT)
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) {
      rows[y * (WIDTH + 1) + 1 + x] = isInk(x, y, seed) ? 60 : 246 - ((x * y) % 5)
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(WIDTH, 0)
  header.writeUInt32BE(HEIGHT, 4)
  // Eight bits of grey.
  header[8] = 8
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk("IHDR", header),
    chunk("IDAT", deflateSync(rows)),
    chunk("IEND", Buffer.alloc(0))
  ])
}
