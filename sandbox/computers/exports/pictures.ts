import { lexer, walkTokens } from "marked"
import { readFileSync, statSync } from "node:fs"
import { inflateSync } from "node:zlib"
import { type ImageHead, readImageHead } from "../images/sourceImage.ts"

/** Whether the picture lies on another server. "C:" is only a drive. */
const isElsewhere = (address: string) => /^(?:[a-z][a-z\d+.-]+:|\/\/)/i.test(address)

const pathIn = (address: string): string => {
  const [path = ""] = address.split(/[?#]/)
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

/** The files of the pictures that a text names, by their addresses as they are written. Null for one that is not there. */
export type PictureFiles = ReadonlyMap<string, string | null>

/**
 * Nothing is loaded from elsewhere: whoever is asked for a picture learns who makes a document. `fileAt` throws for a path
 * that leads to no file of the case.
 */
export const pictureFilesIn = (markdown: string, fileAt: (path: string) => string): PictureFiles => {
  const files = new Map<string, string | null>()
  walkTokens(lexer(markdown), (token) => {
    if (token.type !== "image" || isElsewhere(token["href"])) return
    try {
      files.set(token["href"], fileAt(pathIn(token["href"])))
    } catch {
      files.set(token["href"], null)
    }
  })
  return files
}

/** A text that changes as soon as one of the files does. */
export const stateOfFiles = (files: Iterable<string | null>): string =>
  JSON.stringify(
    Array.from(files, (file) => {
      const { mtimeMs, size } = file === null ? { mtimeMs: 0, size: 0 } : statSync(file)
      return [file, size, mtimeMs]
    })
  )

export interface Picture extends ImageHead {
  readonly bytes: Buffer
}

/** The pictures of a text, by their addresses. For one that can't be shown, the reason. */
export type Pictures = ReadonlyMap<string, Picture | string>

const UNAVAILABLE = "（图片不可用）"
const TOO_LARGE = "（图片太大，没有放进文档）"

const MOST_BYTES = 20 * 1024 * 1024
/** Pictures with more points are not shown: unpacked, all of them are in memory at once. */
const MOST_POINTS = 50_000_000

const END_OF_JPEG = Buffer.from([0xff, 0xd9])

/** The packed points of a PNG image stand in pieces, each behind its length and its kind. */
const packedPoints = (png: Buffer): Buffer => {
  const pieces: Array<Buffer> = []
  for (let at = 8; at + 12 <= png.length;) {
    const end = at + 8 + png.readUInt32BE(at)
    if (png.toString("latin1", at + 4, at + 8) === "IDAT") pieces.push(png.subarray(at + 8, end))
    at = end + 4
  }
  return Buffer.concat(pieces)
}

/** A file that broke off on its way still begins like a picture. */
const isWhole = ({ format }: ImageHead, bytes: Buffer): boolean => {
  if (format === "jpeg") return bytes.lastIndexOf(END_OF_JPEG) > bytes.length / 2
  try {
    return inflateSync(packedPoints(bytes)).length > 0
  } catch {
    return false
  }
}

const readPicture = (file: string | null): Picture | string => {
  if (file === null) return UNAVAILABLE
  if (statSync(file).size > MOST_BYTES) return TOO_LARGE
  const head = readImageHead(file)
  if (head === null) return UNAVAILABLE
  if (head.width * head.height > MOST_POINTS) return TOO_LARGE
  const bytes = readFileSync(file)
  return isWhole(head, bytes) ? { ...head, bytes } : UNAVAILABLE
}

export const readPictures = (files: PictureFiles): Pictures =>
  new Map(Array.from(files, ([address, file]) => [address, readPicture(file)]))
