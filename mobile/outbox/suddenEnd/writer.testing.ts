import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { writeSync } from "node:fs"
import { startNewTask } from "../../new-task/flow/startNewTask"
import { files } from "../../platform/storage/files/files"
import { sendThreadMessage } from "../../thread/composer/sendThreadMessage"
import { threadDraftKey } from "../../thread/composer/threadDraftAtoms"
import { settleClosedQuestions } from "../../thread/questions/closedQuestions"
import { questionDraftKey, questionOfDraft } from "../../thread/questions/questionDrafts"
import {
  openUserInputAtom,
  submitUserInput,
  userInputDraftsAtom
} from "../../thread/questions/userInputAnswers"
import { freshAttachmentPath, ownedAttachmentPath } from "../attachments/attachmentFiles"
import { uploadAhead } from "../attachments/AttachmentUploads"
import { ATTACHMENT_ONLY_MESSAGE_TEXT } from "../delivery/attachmentOnlyText"
import { drainOutbox } from "../delivery/drainOutbox"
import { composerDrafts, composerDraftsAtom, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  removeComposerDraftAttachment,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../drafts/draftOperations"
import { questionIn } from "../drafts/questions"
import { flattenQueuedThreadMessages } from "../queue/queuedThreadMessage"
import { removeThreadOutboxMessage } from "../queue/removeQueuedMessages"
import { queuedMessagesAtom, threadOutboxManager } from "../queue/threadOutboxManager"
import { ASKING, CASE, OTHER } from "./office.testing"
import { office } from "./phone.testing"

// Someone who writes, attaches, sends and answers without a pause until the process is killed. Every word and every file
// is told of once it must not be lost any more, and none has the same name as another.

export type Told =
  /** What was found at the start, once all that had been under way is settled. */
  | {
      readonly kind: "found"
      readonly words: ReadonlyArray<string>
      /** Files that fields or conversations refer to, but that no longer exist. */
      readonly missingFiles: ReadonlyArray<string>
    }
  | { readonly kind: "isOld"; readonly word: string }
  /** The user is deleting this word, so it may or may not be found later. */
  | { readonly kind: "deletes"; readonly word: string }

const tell = (told: Told) => writeSync(1, `${JSON.stringify(told)}\n`)
// Lost connections are logged.
for (const method of ["log", "info", "warn", "error"] as const) console[method] = () => undefined

const [, , , life = ""] = process.argv
const threadOf = (name: string) => ({
  environmentId: office.environmentId,
  threadId: ThreadId.make(name)
})
const asking = threadOf(ASKING)
const other = threadOf(OTHER)
const modelSelection = { instanceId: ProviderInstanceId.make("codex"), model: "m" }

/** What the app itself writes beside files that were sent without a word may stand there more than once. */
const wordsOf = ({
  files: attachments,
  text
}: {
  readonly text: string
  readonly files: ReadonlyArray<{ readonly name: string }>
}) => [
  ...text.split(/\s+/).filter((word) => word !== "" && word !== ATTACHMENT_ONLY_MESSAGE_TEXT),
  ...attachments.map(({ name }) => name.replace(/\.\w+$/, ""))
]
const queued = () => flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
const drafts = () => Object.entries(appAtomRegistry.get(composerDraftsAtom))
const oneOf = <A>(all: ReadonlyArray<A>): A | undefined => all[Math.floor(Math.random() * all.length)]

/** What was typed in the last second may be lost, and what is being written to the disk just then. */
const MAY_BE_LOST_MS = 1250

let words = 0
const newWord = (): string => {
  const word = `${life}.${++words}`
  // The app had its second by the clock and on the disk of this very process: a busy machine holds up both alike.
  setTimeout(
    () => void files.write("cache/old", word).then(() => tell({ kind: "isOld", word })),
    MAY_BE_LOST_MS
  )
  return word
}

/** Questions that were answered once. They are not answered again, even if the answer may have been lost. */
const answered = new Set<string>()

/** The draft of the task that is being written. */
let task = ""

const anyField = (): string => {
  const question = appAtomRegistry.get(openUserInputAtom(asking))
  const ofQuestion =
    question === null || answered.has(question.requestId)
      ? []
      : [questionDraftKey(asking, question.requestId, "q")]
  return oneOf([...ofQuestion, threadDraftKey(asking), threadDraftKey(other), task])!
}

const write = () => {
  const key = anyField()
  setComposerDraftText(key, `${getComposerDraftSnapshot(key).text} ${newWord()}`)
}

const attach = async () => {
  const fileUri = freshAttachmentPath("a.png")
  await files.write(fileUri, "a")
  const key = anyField()
  if (getComposerDraftSnapshot(key).attachments.length > 3) return
  const id = newWord()
  const file = oneOf([
    { type: "image", name: `${id}.png`, mimeType: "image/png", previewUri: "" } as const,
    { type: "file", name: `${id}.pdf`, mimeType: "application/pdf" } as const
  ])!
  appendComposerDraftAttachments(key, [{ ...file, id, sizeBytes: 1, fileUri }])
}

const beginTask = async () => {
  await startNewTask(task)
  task = questionIn({ environmentId: office.environmentId, projectId: ProjectId.make(CASE) })
  updateComposerDraftSettings(task, { modelSelection })
}

const answer = async () => {
  const question = appAtomRegistry.get(openUserInputAtom(asking))
  const { q } = appAtomRegistry.get(userInputDraftsAtom(asking))
  if (question === null || q?.customAnswer?.trim() === "" || q?.attachmentsBlocked !== false) return
  answered.add(question.requestId)
  await submitUserInput(asking, question)
}

const deleteFile = () => {
  const [key, draft] = oneOf(drafts().filter((entry) => entry[1].attachments.length > 0)) ?? []
  const attachment = oneOf(draft?.attachments ?? [])
  if (key === undefined || attachment === undefined) return
  tell({ kind: "deletes", word: attachment.id })
  removeComposerDraftAttachment(key, attachment.id)
}

const deleteMessage = async () => {
  const message = oneOf(queued())
  if (message === undefined) return
  for (const word of wordsOf({ ...message, files: message.attachments })) tell({ kind: "deletes", word })
  await removeThreadOutboxMessage(message)
}

const until = async (isSo: () => boolean) => {
  for (const giveUpAt = Date.now() + 60_000; !isSo();) {
    if (Date.now() > giveUpAt) throw new Error("It never comes to rest")
    await new Promise((resolve) => setTimeout(resolve, 10))
  }
}

const isAtRest = (): boolean =>
  queued().length === 0 &&
  drafts().every(([key]) => {
    const question = questionOfDraft(asking, key)
    return question === null || office.isOpen(question.requestId)
  })

const start = async () => {
  const { now } = Date
  // Lets a week pass since the last start.
  Date.now = () => now() + 7 * 86_400_000
  office.connect()
  drainOutbox()
  uploadAhead()
  settleClosedQuestions(asking)
  // An open conversation mounts this too.
  appAtomRegistry.mount(openUserInputAtom(asking))
  await composerDrafts.ensureLoaded()
  await threadOutboxManager.load()
  await until(() => appAtomRegistry.get(openUserInputAtom(asking)) !== null)
  await until(isAtRest)
  Date.now = now

  const fields = drafts().map(([, draft]) => ({ ...draft, files: draft.attachments }))
  const sent = office.sent()
  const missing = await Promise.all(
    fields.flatMap((field) =>
      field.files.map(async ({ fileUri, id }) =>
        (await files.info(ownedAttachmentPath(fileUri)!)) === null ? [id] : []
      )
    )
  )
  tell({
    kind: "found",
    words: [...sent, ...fields].flatMap(wordsOf),
    missingFiles: [
      ...missing.flat(),
      ...sent.flatMap((each) => each.files.filter(({ id }) => !office.hasFile(id)).map(({ name }) => name))
    ]
  })
  office.beginBadDay()
}

await start()
await beginTask()
for (;;) {
  const chance = Math.random()
  if (chance < 0.8) write()
  else if (chance < 0.87) await attach()
  else if (chance < 0.9) sendThreadMessage(oneOf([asking, other])!)
  else if (chance < 0.92) await beginTask()
  else if (chance < 0.95) void answer()
  else if (chance < 0.96) office.closeQuestion()
  else if (chance < 0.98) deleteFile()
  else if (chance < 0.985) await deleteMessage()
  await new Promise((resolve) => setTimeout(resolve, Math.random() * 10))
}
