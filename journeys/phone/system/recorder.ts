import { AAC_FRAME_MS, aacFrames } from "@quarnix/shared/aacFrames.testing"
import { mkdirSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import type { Storage } from "./files.ts"
import { SharedObject } from "./sharedObject.ts"

interface Options {
  readonly fileName: string
  readonly extension: string
  readonly directory?: "cache" | "document"
  readonly outputFormat: string
}

/** Sound comes out of the encoder so much later than it was heard. */
const ENCODING_MS = 128

/** A microphone that records silence. The file grows while it records. */
export const openMicrophone = ({ folderOf }: Storage) => {
  const recording = new Set<Recorder>()
  class Recorder extends SharedObject {
    readonly #file: string
    #timer: ReturnType<typeof setInterval> | undefined
    constructor({ directory = "cache", extension, fileName, outputFormat }: Options) {
      super()
      if (outputFormat !== "aac_adts") throw new Error(`This microphone writes no ${outputFormat}.`)
      this.#file = path.join(folderOf(directory), "Audio", fileName + extension)
    }
    get isRecording() {
      return recording.has(this)
    }

    async prepareToRecordAsync() {
      mkdirSync(path.dirname(this.#file), { recursive: true })
      writeFileSync(this.#file, "")
    }
    record() {
      recording.add(this)
      const began = performance.now() + ENCODING_MS
      let written = 0
      this.#timer = setInterval(() => {
        const count = Math.max(written, Math.floor((performance.now() - began) / AAC_FRAME_MS))
        writeFileSync(this.#file, aacFrames(count - written), { flag: "a" })
        written = count
      }, AAC_FRAME_MS)
    }
    getStatus() {
      return { metering: microphone.isTaken ? -160 : -40 }
    }
    async stop() {
      this.#end()
      setImmediate(() => this.emit("recordingStatusUpdate", { isFinished: true }))
    }
    override release() {
      this.#end()
    }
    #end() {
      clearInterval(this.#timer)
      recording.delete(this)
    }
  }
  const microphone = {
    Recorder,
    /** A call has it. The app hears nothing, and is not told why. */
    isTaken: false,
    countOpen: () => recording.size,
    /** The system closes what an app had opened. */
    letGo: () => {
      for (const recorder of recording) recorder.release()
    }
  }
  return microphone
}
