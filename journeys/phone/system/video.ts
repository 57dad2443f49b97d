import { readFileSync } from "node:fs"
import type { Phone } from "../phone.ts"
import { Bitmap, within } from "./pictures.ts"
import { SharedObject } from "./sharedObject.ts"

interface Video {
  readonly uri: string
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
export const videoModule = ({ decoders, load }: Phone) => ({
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
      this.emit("statusChange", { status: (await load(video.uri)) === null ? "error" : "readyToPlay" })
    }
    async generateThumbnailsAsync(times: ReadonlyArray<number>, bounds: Parameters<typeof within>[1] = {}) {
      const address = this.#video?.uri ?? ""
      if (!address.startsWith("file://")) throw new Error("Until the server answers, the system is deaf.")
      // The system takes the address as a path without decoding it: "%20" stays as it is.
      const file = readFileSync(address.replace("file://", ""))
      if (!canBeRead(file)) throw new Error("Failed to generate thumbnail")
      return times.map(() => new Bitmap(within({ width: 1920, height: 1080 }, bounds)))
    }
    override release() {
      decoders.delete(this)
    }
  }
})
