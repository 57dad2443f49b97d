import { VeskoraCaptureError, VeskoraVoiceError } from "@quarnix/contracts/product/captureMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import type { ComputerFeature } from "../computerFeature.ts"
import { fileNote } from "./notes.ts"

const WITHOUT_SPEECH = "speech-part-missing"

const LIMITS = { maxDurationMs: 300_000, maxAudioBytes: 10_000_000 }

/** Tells by its first bytes whether a recording is what its type says. */
const CAN_BE_READ = {
  "audio/wav": (sound: Buffer) => sound.toString("latin1", 0, 4) === "RIFF",
  // The table "moov" is written last. Without it, the sound can't be found in the file.
  "audio/mp4": (sound: Buffer) => sound.toString("latin1", 4, 8) === "ftyp" && sound.includes("moov"),
  "audio/aac": (sound: Buffer) => sound.length >= 7 && (sound.readUInt16BE() & 0xff_f6) === 0xff_f0
}

const refuse = (reason: string, message: string) => Effect.fail(new VeskoraVoiceError({ reason, message }))

/** Speech and notes. Speech is not recognized: every recording reads as the text on the console. */
export const capture: ComputerFeature = {
  capabilities: { veskoraCapture: { version: 1 }, veskoraVoiceTranscribe: { version: 1, ...LIMITS } },
  start: (computer) => {
    const { documents, faults } = computer
    const said = () => documents.readOr("speech", Schema.String, () => "给林知夏回电话，约下周二来所里谈。")
    return {
      switches: { [WITHOUT_SPEECH]: "没有装语音组件" },
      texts: {
        speech: {
          label: "录音里说的话",
          read: said,
          write: (text) => documents.write("speech", Schema.String, text)
        }
      },
      methods: [
        {
          capability: "veskoraVoiceTranscribe",
          changes: {
            [WS_METHODS.veskoraVoiceTranscribe]: ({ audio, durationMs, mimeType }) => {
              if (faults.isOn(WITHOUT_SPEECH))
                return refuse("component_missing", "电脑上还没有装语音组件，装好后会自动转写")
              const bytes = Buffer.from(base64UrlToBytes(audio))
              if (bytes.length > LIMITS.maxAudioBytes || durationMs > LIMITS.maxDurationMs)
                return refuse("too_long", "录音太长了")
              return CAN_BE_READ[mimeType](bytes)
                ? Effect.sync(() => ({ text: said(), elapsedMs: computer.paceMs }))
                : refuse("unsupported", "这种录音读不了")
            }
          }
        },
        {
          capability: "veskoraCapture",
          changes: {
            [WS_METHODS.veskoraCaptureNote]: (note) =>
              Effect.suspend(() => {
                const filed = fileNote(computer, note)
                return filed === null
                  ? Effect.fail(new VeskoraCaptureError({ code: "not_found", message: "找不到这个案子" }))
                  : Effect.succeed(filed)
              })
          }
        }
      ]
    }
  }
}
