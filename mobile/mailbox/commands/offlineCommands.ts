import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { makeListeners } from "@quarnix/shared/listeners"
import * as Option from "effect/Option"
import * as Predicate from "effect/Predicate"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { accountUserIdAtom, getAccountUserId } from "../../account/accountSession"
import { isPhoneOffline } from "../../connection/away"
import { ownerOfComputers } from "../../connection/computers/computersOwner"
import { uuidv4 } from "../../persistence/identifiers"
import { runtime } from "../../persistence/runtime"
import { saveBeforeEnd } from "../../platform/device/savedBeforeEnd"
import { showAlert } from "../../platform/screen/alerts"
import { files } from "../../platform/storage/files/files"
import { unfinishedWrite } from "../../platform/storage/unfinishedWrite"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { askLawyer } from "./askLawyer"
import { callComputer, isComing, isConnected, isRefusal, NOT_DONE } from "./callComputer"
import { isAsDecided, lookAtQuestions } from "./cardsAfter"
import { createOfflineCommandOutbox, type Delivery } from "./commandOutbox"
import { isDoubtfulTick, isOldTick, lookAtDates } from "./datesBefore"
import type { OperationInput } from "./operation"
import { offlineCommandReceipts, postOfflineCommand } from "./postCommand"
import { type QueuedOfflineCommand, readCommand, type Refusal } from "./queuedCommand"
import { takesCommandsAsleepAtom } from "./sleepingComputers"

const FOLDER = "document/offline-command-outbox"
const FILE = `${FOLDER}/queue.json` as const

const Queue = Schema.fromJsonString(Schema.Array(Schema.Unknown))

/** What was decided with a later version of the app, before an update was taken back. It waits for that version. */
let ofLaterVersions: ReadonlyArray<unknown> = []

/** Keeps a damaged file under another name. It may still show what was in it, and the next decision would overwrite it. */
const setAside = async (text: string) => {
  await files.write(`${FOLDER}/queue-unreadable-${Date.now()}.json`, text)
  await files.remove(FILE)
  showAlert(
    "部分操作可能没有送到电脑",
    "电脑不在线时加的日程、勾选的待办无法读取，请在电脑上核对一下。之后的操作会照常同步。"
  )
}

const isOfNobody = (entry: unknown): entry is object =>
  Predicate.isObjectKeyword(entry) && !("accountId" in entry)

/** Adds the owner to commands of an earlier version, which did not save it. They belong to the owner of the computers. */
const withOwner = async (entries: ReadonlyArray<unknown>): Promise<ReadonlyArray<unknown>> => {
  if (!entries.some(isOfNobody)) return entries
  const accountId = await runtime.runPromise(ownerOfComputers(getAccountUserId()))
  return accountId === null
    ? entries
    : entries.map((entry) => (isOfNobody(entry) ? { ...entry, accountId } : entry))
}

const read = async (): Promise<ReadonlyArray<QueuedOfflineCommand>> => {
  const text = unfinishedWrite.read("decisions") ?? (await files.readText(FILE))
  const stored = text === null ? Option.some([]) : Schema.decodeOption(Queue)(text)
  if (text !== null && Option.isNone(stored)) await setAside(text)
  const written = Option.getOrElse(stored, () => [])
  const entries = await withOwner(written)
  // Saved now, because the computers may have another owner later. If the disk is full, this is repeated at the next start.
  if (entries !== written) await files.write(FILE, JSON.stringify(entries)).catch(() => undefined)
  ofLaterVersions = entries.filter((entry) => Option.isNone(readCommand(entry)))
  return entries.flatMap((entry) => Option.toArray(readCommand(entry)))
}

const textOf = (commands: ReadonlyArray<QueuedOfflineCommand>): string =>
  JSON.stringify([...commands, ...ofLaterVersions])

const save = (commands: ReadonlyArray<QueuedOfflineCommand>): Promise<void> =>
  // A file can be removed also where the disk is full.
  commands.length + ofLaterVersions.length === 0 ? files.remove(FILE) : files.write(FILE, textOf(commands))

const ofAllAccountsAtom = Atom.make<ReadonlyArray<QueuedOfflineCommand>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:offline-commands-of-all-accounts")
)

/** What the user's computers have not taken yet because they were away, in the order in which it was decided. */
export const offlineCommandsAtom = Atom.make((get): ReadonlyArray<QueuedOfflineCommand> => {
  const account = get(accountUserIdAtom) ?? null
  return get(ofAllAccountsAtom).filter(({ accountId }) => accountId === account)
}).pipe(Atom.withLabel("mobile:offline-commands"))

const done = makeListeners<[command: QueuedOfflineCommand, reply: unknown]>()
const answered = makeListeners<[command: QueuedOfflineCommand, refusal: Refusal | null]>()

/**
 * Tells of each command that waited once its computer has it, and what the computer has answered. The answer is undefined if the
 * computer has taken the command from its mailbox.
 */
export const subscribeDoneCommands = done.subscribe

/** Calls the listener when a computer has answered a command: it has carried it out, or refuses to. */
export const subscribeAnsweredCommands = answered.subscribe

const replies = new WeakMap<QueuedOfflineCommand, unknown>()

/**
 * Sends a command to the computer itself. The id stays the same, so that a computer whose answer was lost does not carry it out
 * twice.
 */
const call = async (command: QueuedOfflineCommand): Promise<"done" | "old" | Refusal | null> => {
  const { environmentId, op, payload } = command
  if (!isConnected(environmentId)) return null
  try {
    const now = Date.now()
    const look = op === "assistant.sendPrompt" ? lookAtQuestions : lookAtDates
    const before = command.isAsked === true || isOldTick(command, now) ? await look(command) : "missing"
    if (before !== "missing") return before && "done"
    if (isOldTick(command, now)) return "old"
    replies.set(command, await callComputer(environmentId, op, payload as OperationInput<typeof op>))
    return "done"
  } catch (error) {
    if (!isRefusal(error)) return null
    return (await isAsDecided(command)) ? "done" : { reason: userFacingErrorText(error, NOT_DONE) }
  }
}

/**
 * Puts a command into the computer's mailbox. A tick that the computer may have carried out already waits if the computer is
 * about to connect, because it would be repeated from the mailbox.
 */
const post = async (command: QueuedOfflineCommand): Promise<Delivery> => {
  const { environmentId } = command
  const isToBeSeen = isDoubtfulTick(command, Date.now()) && isComing(environmentId)
  // An older computer never looks into its mailbox, where the command would also hold up all that is decided later.
  const hasMailbox = appAtomRegistry.get(takesCommandsAsleepAtom(environmentId))
  return isPhoneOffline() || isToBeSeen || !hasMailbox ? "unknown" : postOfflineCommand(command)
}

export const offlineCommandOutbox = createOfflineCommandOutbox({
  load: read,
  save,
  noteUnsaved: (commands) => unfinishedWrite.note("decisions", commands && textOf(commands)),
  accountId: getAccountUserId,
  now: () => Date.now(),
  makeId: uuidv4,
  call,
  isConnected,
  isOld: (command) => isOldTick(command, Date.now()),
  ask: askLawyer,
  post,
  receipts: offlineCommandReceipts,
  onChange: (commands) => appAtomRegistry.set(ofAllAccountsAtom, commands),
  onDone: (command) => done.tell(command, replies.get(command)),
  onAnswered: answered.tell
})
saveBeforeEnd(offlineCommandOutbox.flush)
