import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { appendFileSync, readFileSync, writeSync } from "node:fs"
import { files } from "../../platform/storage/files/files"
import { freshAttachmentPath, ownedAttachmentPath } from "../attachments/attachmentFiles"
import { sweepAttachmentFiles } from "../attachments/unusedAttachments"
import { restoreRejectedQueuedMessage } from "../delivery/giveBack"
import { composerDrafts, composerDraftsAtom, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  clearComposerDraftContent,
  setComposerDraftText
} from "../drafts/draftOperations"
import { queuedMessage } from "../queue/queue.testing"
import { flattenQueuedThreadMessages } from "../queue/queuedThreadMessage"
import { removeThreadOutboxMessage } from "../queue/removeQueuedMessages"
import { queuedMessagesAtom, threadOutbox } from "../queue/threadOutbox"

// Someone who writes, attaches and sends without a pause until the process is killed. Every word and every file is told
// of as soon as it exists, and none has the same name as another.

export type Told =
  /** What was found at the start. */
  | {
      readonly kind: "found"
      readonly words: ReadonlyArray<string>
      readonly missingFiles: ReadonlyArray<string>
    }
  | { readonly kind: "wrote"; readonly word: string; readonly at: number }

const tell = (told: Told) => writeSync(1, `${JSON.stringify(told)}\n`)

const [, , folder = "", life = ""] = process.argv
/** What the computer has taken. It forgets nothing. */
const COMPUTER = `${folder}/computer`
const KEYS = ["office:thread", "office:other"] as const

const queued = () => flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
const taken = (): ReadonlyArray<{ readonly id: string; readonly words: ReadonlyArray<string> }> =>
  readFileSync(COMPUTER, "utf8")
    .split("\n")
    .filter((line) => line !== "")
    .map((line) => JSON.parse(line))

const wordsOf = ({
  attachments,
  text
}: {
  readonly text: string
  readonly attachments: ReadonlyArray<{ readonly id: string }>
}) => [...text.split(/\s+/).filter((word) => word !== ""), ...attachments.map(({ id }) => id)]

let words = 0
let messages = 0
const newWord = (): string => {
  const word = `${life}.${++words}`
  tell({ kind: "wrote", word, at: Date.now() })
  return word
}

const write = (key: string) => {
  const { text } = getComposerDraftSnapshot(key)
  setComposerDraftText(key, `${text} ${newWord()}`)
}

const attach = async (key: string) => {
  if (getComposerDraftSnapshot(key).attachments.length > 3) return
  const fileUri = freshAttachmentPath("a.pdf")
  await files.write(fileUri, "a")
  const file = { type: "file", name: "a.pdf", mimeType: "application/pdf", sizeBytes: 1, fileUri } as const
  appendComposerDraftAttachments(key, [{ ...file, id: newWord() }])
}

const send = (key: (typeof KEYS)[number]) => {
  const { attachments, text } = getComposerDraftSnapshot(key)
  if (text === "") return
  const [environmentId, threadId] = key.split(":")
  const message = {
    ...queuedMessage(`${life}-${++messages}`),
    ...({ environmentId, threadId } as object),
    text,
    attachments,
    sentFrom: composerDrafts.sentFrom(key)
  }
  void threadOutbox.enqueue(message)
  clearComposerDraftContent(key, { deferAttachmentCleanup: true })
}

/** As soon as it is sent the computer may have it. */
const deliver = async () => {
  const [message] = queued()
  if (message === undefined || !(await threadOutbox.confirmQueued(message))) return
  appendFileSync(COMPUTER, `${JSON.stringify({ id: message.messageId, words: wordsOf(message) })}\n`)
  await removeThreadOutboxMessage(message)
}

const refuse = async () => {
  const [message] = queued()
  if (message !== undefined) await restoreRejectedQueuedMessage(message, "no")
}

const start = async () => {
  appendFileSync(COMPUTER, "")
  await composerDrafts.ensureLoaded()
  if (!(await threadOutbox.load())) throw new Error("A queued message cannot be read")
  const there = taken()
  // The conversation shows them, and so they only leave the queue.
  for (const message of queued()) {
    if (there.some(({ id }) => id === message.messageId)) await removeThreadOutboxMessage(message)
  }
  // As if the last life was long ago.
  await sweepAttachmentFiles(Date.now() + 7 * 86_400_000)
  const present = [...Object.values(appAtomRegistry.get(composerDraftsAtom)), ...queued()]
  const paths = present.flatMap(({ attachments }) => attachments.map(({ fileUri }) => fileUri))
  const missing = await Promise.all(
    paths.map(async (uri) => ((await files.info(ownedAttachmentPath(uri)!)) === null ? [uri!] : []))
  )
  tell({
    kind: "found",
    words: [...there.flatMap((message) => message.words), ...present.flatMap(wordsOf)],
    missingFiles: missing.flat()
  })
}

await start()
for (;;) {
  const key = KEYS[Math.floor(Math.random() * KEYS.length)]!
  const chance = Math.random()
  if (chance < 0.9) write(key)
  else if (chance < 0.93) await attach(key)
  else if (chance < 0.96) send(key)
  else if (chance < 0.985) await deliver()
  else await refuse()
  await new Promise((resolve) => setTimeout(resolve, Math.random() * 10))
}
