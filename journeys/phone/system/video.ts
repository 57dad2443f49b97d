import { readFileSync } from "node:fs"
import type { Phone } from "../phone.ts"
import { SharedObject } from "./sharedObject.ts"

interface Video {
  readonly uri: string
}

/** A picture that the system holds. */
class Bitmap extends SharedObject {
  readonly width: number
  readonly height: number
  constructor(width: number, height: number) {
    super()
    this.width = width
    this.height = height
  }
}

const nameOfPart = (file: Buffer, offset: number) => file.toString("latin1", offset + 4, offset + 8)

/** Whether all is there that says how the video is to be read. */
const canBeRead = (file: Buffer): boolean => {
  if (file.length > 4 && file.readUInt32BE(0) === 0x1a_45_df_a3) return true
  if (nameOfPart(file, 0) !== "ftyp") return false
  for (let offset = 0; offset + 8 <= file.length; offset += Math.max(8, file.readUInt32BE(offset))) {
    if (nameOfPart(file, offset) === "moov") return true
  }
  return false
}

/** Players that draw nothing. Each holds a decoder until it is released. */
export const videoModule = ({ canLoad, decoders }: Phone) => ({
  VideoPlayer: class extends SharedObject {
    #video: Video | null = null
    constructor(video: Video | null) {
      super()
      decoders.add(this)
      void this.replaceAsync(video)
    }
    play() {}
    pause() {}
    async replaceAsync(video: Video | null) {
      this.#video = video
      if (video === null) return
      this.emit("statusChange", { status: (await canLoad(video.uri)) ? "readyToPlay" : "error" })
    }
    async generateThumbnailsAsync(times: ReadonlyArray<number>, { maxHeight = 1080, maxWidth = 1920 }) {
      const address = this.#video?.uri ?? ""
      if (!address.startsWith("file://")) throw new Error("Until the server answers, the system is deaf.")
      // The system's reader wants the file's very name.
      const file = readFileSync(address.replace("file://", ""))
      if (!canBeRead(file)) throw new Error("Failed to generate thumbnail")
      const scale = Math.min(1, maxWidth / 1920, maxHeight / 1080)
      return times.map(() => new Bitmap(1920 * scale, 1080 * scale))
    }
    override release() {
      decoders.delete(this)
    }
  }
})
