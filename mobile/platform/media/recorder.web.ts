import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { createPcmSound, decibelsOf } from "./pcmSound"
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

export const recorder: typeof Native.recorder = {
  requestAccess: async () => {
    // Asking opens the microphone, and that takes its time. Some browsers do not tell without it.
    if ((await permission())?.state === "granted") return "granted"
    try {
      close(await openMicrophone())
      return "granted"
    } catch (error) {
      // Where there is no microphone, starting says so.
      if (!(error instanceof DOMException && error.name === "NotAllowedError")) return "granted"
      // Who has only closed the browser's question can be asked again.
      return (await permission())?.state === "denied" ? "refused" : "askable"
    }
  },
  start: recordInTurn(async ({ maxBytes, onEnd, onLevel }) => {
    const microphone = await openMicrophone()
    const context = new AudioContext()
    const end = async () => {
      close(microphone)
      await context.close()
    }
    const sound = createPcmSound(context.sampleRate, maxBytes)
    let isFull = false
    try {
      await listen(context, microphone, (values) => {
        if (isFull) return
        onLevel(soundLevel(decibelsOf(values)))
        isFull = !sound.add(values)
        if (isFull) onEnd()
      })
    } catch (error) {
      await end()
      throw error
    }
    for (const track of microphone.getTracks()) track.addEventListener("ended", onEnd)
    return async () => {
      await end()
      const wav = sound.wav()
      if (wav === null) return null
      const path: FilePath = `cache/Audio/${Date.now()}.wav`
      await files.write(path, wav)
      return { path, mimeType: "audio/wav" }
    }
  })
}
