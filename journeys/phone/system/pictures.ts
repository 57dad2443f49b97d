import { randomUUID } from "node:crypto"
import { sizeOfImage } from "../../../sandbox/computers/files/imageSize.ts"
import type { Phone } from "../phone.ts"
import { SharedObject } from "./sharedObject.ts"

interface Size {
  readonly width: number
  readonly height: number
}

/** The size of pictures that only the system itself can read. */
const PHOTOGRAPH: Size = { width: 1200, height: 900 }

export const sizeOf = (picture: Buffer): Size => sizeOfImage(picture) ?? PHOTOGRAPH

const LONGEST_SIDE = 2048
const BYTES_OF_POINT = 4
const MOST_BYTES = 100 * 1024 * 1024

/**
 * The size in which the system draws a picture: halved until no side is too long. With `isWhole` it stays as it is, but a
 * picture that takes too much memory is not drawn at all.
 */
export const drawnSize = (picture: Buffer, isWhole: boolean): Size | null => {
  const { height, width } = sizeOf(picture)
  if (isWhole) return width * height * BYTES_OF_POINT > MOST_BYTES ? null : { width, height }
  let share = 1
  while (Math.max(width, height) / share > LONGEST_SIDE) share *= 2
  return { width: Math.floor(width / share), height: Math.floor(height / share) }
}

/** A picture that the system holds until the app lets go of it. */
export class Bitmap extends SharedObject {
  readonly width: number
  readonly height: number
  isReleased = false
  constructor({ height, width }: Size) {
    super()
    this.width = width
    this.height = height
  }
  override release() {
    this.isReleased = true
  }
}

interface Bounds {
  readonly maxWidth?: number
  readonly maxHeight?: number
}

export const within = (
  { height, width }: Size,
  { maxHeight = Infinity, maxWidth = Infinity }: Bounds
): Size => {
  const scale = Math.min(1, maxWidth / width, maxHeight / height)
  return { width: Math.round(width * scale), height: Math.round(height * scale) }
}

/** Draws nothing: whatever is saved becomes the beginning of a JPEG. */
export const imageManipulator = ({ load, storage }: Phone) => {
  class Image extends Bitmap {
    async saveAsync({ base64 = false }: { readonly base64?: boolean } = {}) {
      if (this.isReleased) throw new Error("The picture was let go of.")
      const jpeg = Uint8Array.of(0xff, 0xd8, 0xff)
      const uri = storage.newCacheFile("ImageManipulator", `${randomUUID()}.jpg`, jpeg)
      const own = { uri, width: this.width, height: this.height }
      return base64 ? { ...own, base64: Buffer.from(jpeg).toString("base64") } : own
    }
  }
  const read = async (source: string | Bitmap): Promise<Size> => {
    if (typeof source !== "string") {
      if (source.isReleased) throw new Error("The picture was let go of.")
      return source
    }
    const picture = await load(source)
    if (picture === null) throw new Error(`Could not load ${source}`)
    return sizeOf(picture)
  }
  class Context extends SharedObject {
    #size: Promise<Size>
    constructor(source: string | Bitmap, bounds: Bounds = {}) {
      super()
      this.#size = read(source).then((size) => within(size, bounds))
      this.#size.catch(() => undefined)
    }
    crop({ height, originX, originY, width }: Size & { readonly originX: number; readonly originY: number }) {
      this.#size = this.#size.then((whole) => {
        if (originX + width > whole.width || originY + height > whole.height) throw new Error("Invalid crop")
        return { width, height }
      })
      this.#size.catch(() => undefined)
      return this
    }
    async renderAsync() {
      return new Image(await this.#size)
    }
  }
  return {
    Context,
    Image,
    manipulate: (source: string | Bitmap, bounds?: Bounds) => new Context(source, bounds)
  }
}
