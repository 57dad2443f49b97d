import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { composerAction, type ComposerSituation } from "./composerAction"
import { inputAttachments, type StewardInputAttachment } from "./inputAttachments"

const HERE = EnvironmentId.make("here")

const file = {
  id: "a",
  type: "file" as const,
  name: "借条.pdf",
  mimeType: "application/pdf",
  sizeBytes: 1,
  fileUri: "a"
}
const sentTo = (environment: string) => ({
  uploadedAttachmentId: "up",
  uploadEnvironmentId: EnvironmentId.make(environment)
})

it.each([
  ["while its computer is away", file, undefined, "waiting"],
  ["on its way", file, { status: "uploading" as const, progress: 0.5 }, "uploading"],
  ["there, and being read", { ...file, ...sentTo("here") }, { status: "processing" as const }, "ready"],
  ["after a restart", { ...file, ...sentTo("here") }, undefined, "ready"],
  ["at another computer", { ...file, ...sentTo("there") }, undefined, "waiting"],
  [
    "that could not be read",
    { ...file, ...sentTo("here"), remoteStatus: "failed" as const },
    undefined,
    "error"
  ]
])("an attachment %s", (_, attachment, state, status) => {
  const states = new Map(state && [["here:a", state]])
  expect(inputAttachments([attachment], states, HERE)[0]!.status).toBe(status)
})

const IDLE: ComposerSituation = {
  text: "",
  attachments: [],
  isPicking: false,
  online: true,
  running: false,
  sending: false,
  stopping: false,
  isChat: true,
  dictation: "idle"
}
const attached = (status: StewardInputAttachment["status"]) => ({
  attachments: [{ localId: "a", name: "借条.pdf", status, progress: 0, remoteId: null, error: null }]
})

it.each([
  ["blanks", { text: "  " }, "speak"],
  ["a text", { text: "查期限" }, "send"],
  ["a file alone", attached("ready"), "send"],
  ["a file that did not arrive", attached("error"), "speak"],
  ["a text whose file is on its way", { text: "看看", ...attached("uploading") }, "busy"],
  ["a text whose file is still being chosen", { text: "看看", isPicking: true }, "busy"],
  ["a file that is about to go", attached("waiting"), "busy"],
  ["a file for a computer that is away", { ...attached("waiting"), online: false }, "send"],
  ["a text on another page", { text: "查期限", isChat: false }, "speak"],
  ["a text to which more is being said", { text: "查期限", dictation: "recording" as const }, "listening"],
  ["an answer that is being written", { text: "查期限", running: true, sending: true }, "stop"],
  ["an answer whose computer went away", { text: "晚上再看", running: true, online: false }, "send"]
])("the button beside %s", (_, situation, kind) =>
  expect(composerAction({ ...IDLE, ...situation }).kind).toBe(kind)
)
