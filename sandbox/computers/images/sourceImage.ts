import type { ImageBand } from "@quarnix/shared/image-pages/longImages"
import { readFileSync } from "node:fs"
import { PNG } from "pngjs"
import { sizeOfImage } from "../files/imageSize.ts"

/** How a photograph is to be turned or mirrored before it is looked at, as its camera noted it: 1 to 8. */
export type Turn = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8

const TURN_TAG = 0x01_12

/** A phone stores what it takes upright lying down, with a note. */
const turnOf = (jpeg: Buffer): Turn => {
  for (let at = 2; at + 4 < jpeg.length && jpeg[at] === 0xff; at += 2 + jpeg.readUInt16BE(at + 2)) {
    if (jpeg[at + 1] === 0xda) break
    if (jpeg[at + 1] !== 0xe1 || jpeg.toString("latin1", at + 4, at + 8) !== "Exif") continue
    const notes = jpeg.subarray(at + 10, at + 2 + jpeg.readUInt16BE(at + 2))
    const isLittle = notes.toString("latin1", 0, 2) === "II"
    const short = (place: number) => (isLittle ? notes.readUInt16LE(place) : notes.readUInt16BE(place))
    const directory = isLittle ? notes.readUInt32LE(4) : notes.readUInt32BE(4)
    if (directory + 2 > notes.length) return 1
    for (let index = 0; index < short(directory); index++) {
      const entry = directory + 2 + 12 * index
      if (entry + 12 > notes.length) break
      const value = short(entry + 8)
      if (short(entry) === TURN_TAG && value >= 1 && value <= 8) return value as Turn
    }
  }
  return 1
}

const FEWEST_BAND_ROWS = 6

/** Rows of one colour each, in which nothing is written. */
const emptyBands = ({ data, height, width }: PNG): ReadonlyArray<ImageBand> => {
  const isEmpty = (row: number) => {
    const start = row * width * 4
    const first = data.readUInt32BE(start)
    for (let at = start + 4; at < start + width * 4; at += 4)
      if (data.readUInt32BE(at) !== first) return false
    return true
  }
  const bands: Array<ImageBand> = []
  for (let top = 0; top < height; top++) {
    let bottom = top
    while (bottom < height && isEmpty(bottom)) bottom++
    if (bottom - top >= FEWEST_BAND_ROWS) bands.push({ top, bottom: bottom - 1 })
    top = bottom
  }
  return bands
}

/** An image that is this many times higher than wide is a long screenshot: no single screen is. */
const LONG_FROM = 2.5

export interface ImageHead {
  readonly file: string
  readonly format: "png" | "jpeg"
  readonly turn: Turn
  /** The size after turning. */
  readonly width: number
  readonly height: number
}

export interface SourceImage extends ImageHead {
  readonly isLong: boolean
  readonly bands: ReadonlyArray<ImageBand>
}

/** The head of a PNG or JPEG image. Null for any other file, which a PDF file could not hold as it is. */
export const readImageHead = (file: string): ImageHead | null => {
  const bytes = readFileSync(file)
  const size = sizeOfImage(bytes)
  const isPng = bytes.toString("latin1", 1, 4) === "PNG"
  if (size === undefined || !(isPng || bytes.readUInt16BE(0) === 0xff_d8)) return null
  const turn = isPng ? 1 : turnOf(bytes)
  const { height, width } = turn >= 5 ? { width: size.height, height: size.width } : size
  return { file, format: isPng ? "png" : "jpeg", turn, width, height }
}

export const readSourceImage = (file: string): SourceImage | null => {
  const head = readImageHead(file)
  if (head === null) return null
  const isLong = head.height > head.width * LONG_FROM
  return {
    ...head,
    isLong,
    bands: isLong && head.format === "png" ? emptyBands(PNG.sync.read(readFileSync(file))) : []
  }
}
