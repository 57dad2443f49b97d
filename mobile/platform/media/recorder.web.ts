import { makeTurns } from "@quarnix/shared/turns"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { createPcmSound, decibelsOf, PCM_RATE, wavDurationMs, wavOf } from "./pcmSound"
import type * as Native from "./recorder"
import { recordInTurn } from "./recordingTurns"
import { soundLevel } from "./soundLevel"

/** Runs on the browser's thread for sound, and hands on what the microphone hears. */
const LISTENER = `
registerProcessor("listener", class extends AudioWorkletProcessor {
  heard = new Float32Array(2048)
  count = 0
  process([[channel]]) {
    if (!channel) return true
    this.heard.set(channel, this.count)
    this.count += channel.length
    if (this.count === this.heard.length) {
      this.port.postMessage(this.heard)
      this.count = 0
    }
    return true
  }
})`

const openMicrophone = () => navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })

const permission = () => navigator.permissions.query({ name: "microphone" }).catch(() => undefined)

const close = (microphone: MediaStream) => {
  for (const track of microphone.getTracks()) track.stop()
}

const listen = async (
  context: AudioContext,
  microphone: MediaStream,
  onHeard: (values: Float32Array) => void
) => {
  const listener = URL.createObjectURL(new Blob([LISTENER], { type: "text/javascript" }))
  await context.audioWorklet.addModule(listener).finally(() => URL.revokeObjectURL(listener))
  const node = new AudioWorkletNode(context, "listener", { channelCount: 1, channelCountMode: "explicit" })
  node.port.addEventListener("message", ({ data }) => onHeard(data))
  node.port.start()
  // The node gives out silence, but browsers only run nodes that are connected to an output.
  context.createMediaStreamSource(microphone).connect(node).connect(context.destination)
  await context.resume()
}

const wavFileOf = (name: string): FilePath => `document/Audio/${name}.wav`

/** Browsers cannot add to a file without writing all of it anew, so each half second of sound gets a file of its own. */
const piecesOf = (name: string): FilePath => `document/Audio/${name}`

const PIECE_BYTES = PCM_RATE

/** Writes what is spoken to the disk while it is spoken. */
const keepPieces = (name: string) => {
  const inTurn = makeTurns()
  let waiting: Array<Uint8Array> = []
  let [bytes, count] = [0, 0]
  return {
    add: (piece: Uint8Array): void => {
      waiting.push(piece)
      bytes += piece.length
      if (bytes < PIECE_BYTES) return
      const [pieces, path] = [waiting, `${piecesOf(name)}/${count}` as const]
      waiting = []
      bytes = 0
      count += 1
      // A piece that finds no room on the disk is still in memory, and is written with all others when the recording ends.
      inTurn(() => files.writePieces(path, async () => pieces.shift() ?? null)).catch(() => undefined)
    },
    forget: () => inTurn(() => files.remove(piecesOf(name)))
  }
}

const readPieces = async (name: string): Promise<ReadonlyArray<Uint8Array>> => {
  const found = (await files.list(piecesOf(name))).map((file) => Number(file.name))
  const inOrder = found.toSorted((one, other) => one - other)
  const pieces = await Promise.all(inOrder.map((piece) => files.readBytes(`${piecesOf(name)}/${piece}`)))
  return pieces.flatMap((piece) => piece ?? [])
}

export const recorder: typeof Native.recorder = {
  requestAccess: async () => {
    // To ask, the browser has to open the microphone, which takes its time. Some browsers do not tell without that.
    if ((await permission())?.state === "granted") return "granted"
    try {
      close(await openMicrophone())
      return "granted"
    } catch (error) {
      // If there is no microphone, `start` says so.
      if (!(error instanceof DOMException && error.name === "NotAllowedError")) return "granted"
      // A user who has only closed the browser's question can be asked again.
      return (await permission())?.state === "denied" ? "refused" : "askable"
    }
  },
  start: recordInTurn(async ({ maxBytes, name, onEnd, onLevel }) => {
    const microphone = await openMicrophone()
    const context = new AudioContext()
    const end = async () => {
      close(microphone)
      await context.close()
    }
    const sound = createPcmSound(context.sampleRate, maxBytes)
    const kept = keepPieces(name)
    let isFull = false
    try {
      await listen(context, microphone, (values) => {
        if (isFull) return
        onLevel(soundLevel(decibelsOf(values)))
        const piece = sound.add(values)
        isFull = piece === null
        if (piece === null) onEnd()
        else kept.add(piece)
      })
    } catch (error) {
      await end()
      throw error
    }
    for (const track of microphone.getTracks()) track.addEventListener("ended", onEnd)
    return async () => {
      await end()
      const wav = sound.wav()
      const path = wavFileOf(name)
      if (wav !== null) await files.write(path, wav)
      await kept.forget()
      return wav && { path, mimeType: "audio/wav" }
    }
  }),
  recover: async (name) => {
    const path = wavFileOf(name)
    const wav = (await files.info(path)) === null ? wavOf(await readPieces(name)) : null
    if (wav !== null) await files.write(path, wav)
    await files.remove(piecesOf(name))
    const file = await files.info(path)
    return file && { path, mimeType: "audio/wav", durationMs: wavDurationMs(file.size) }
  }
}
