import type { ReadBytes } from "../computerFile"

/** The first pictures of a video lie within this many bytes, even if a phone recorded it in its best quality. */
const BEGINNING_BYTES = 2_000_000

/** The index of a video says where each of its pictures is. Even that of a recording of two hours is smaller than this. */
const MOST_INDEX_BYTES = 8_000_000

const HEADER_BYTES = 16
const HIGH_HALF = 2 ** 32

interface Box {
  readonly type: string
  readonly size: number
  /** True if the size is written behind the type, in eight bytes. */
  readonly isLong: boolean
}

/** Reads the beginning of one part of an MP4, which says the part's size and type. */
const boxAt = (bytes: Uint8Array, offset: number): Box | null => {
  if (offset + HEADER_BYTES > bytes.length) return null
  const view = new DataView(bytes.buffer, bytes.byteOffset + offset)
  const size = view.getUint32(0)
  const type = String.fromCharCode(...bytes.subarray(offset + 4, offset + 8))
  const isLong = size === 1
  return { type, isLong, size: isLong ? view.getUint32(8) * HIGH_HALF + view.getUint32(12) : size }
}

const isSound = (box: Box | null): box is Box => box !== null && box.size >= 8 && /^[ -~]{4}$/.test(box.type)

const findIndex = async (read: ReadBytes, from: number): Promise<Uint8Array | null> => {
  let offset = from
  for (let boxes = 0; boxes < 8; boxes++) {
    const box = boxAt(await read(offset, HEADER_BYTES), 0)
    if (!isSound(box)) return null
    if (box.type === "moov") return box.size > MOST_INDEX_BYTES ? null : read(offset, box.size)
    offset += box.size
  }
  return null
}

/** Cuts the part at `offset` off where `bytes` ends, and puts the video's index behind it. */
const endedWith = (index: Uint8Array, bytes: Uint8Array, offset: number, { isLong }: Box): Uint8Array => {
  const video = new Uint8Array(bytes.length + index.length)
  video.set(bytes)
  video.set(index, bytes.length)
  const view = new DataView(video.buffer, offset)
  // A long size is four bytes more, which are 0 here.
  if (isLong) view.setUint32(8, 0)
  view.setUint32(isLong ? 12 : 0, bytes.length - offset)
  return video
}

/**
 * The beginning of a video as a small video of its own, from which its first picture can be taken: a recording of an hour
 * is never fetched for that.
 */
export const videoBeginning = async (read: ReadBytes): Promise<Uint8Array> => {
  const bytes = await read(0, BEGINNING_BYTES)
  if (bytes.length < BEGINNING_BYTES) return bytes
  let offset = 0
  for (let box = boxAt(bytes, 0); isSound(box); box = boxAt(bytes, offset)) {
    const end = offset + box.size
    if (box.type === "moov") {
      const hasPictures = end < bytes.length / 2 || box.size > MOST_INDEX_BYTES
      return hasPictures ? bytes : read(0, end + BEGINNING_BYTES)
    }
    if (end > bytes.length) {
      // Phones write the pictures first and the index last. Here the index follows right behind the first pictures.
      const index = await findIndex(read, end)
      return index === null ? bytes : endedWith(index, bytes, offset, box)
    }
    offset = end
  }
  return bytes
}
