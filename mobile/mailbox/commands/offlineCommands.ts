import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { getAccountUserId } from "../../account/accountSession"
import { uuidv4 } from "../../persistence/identifiers"
import { files } from "../../platform/storage/files"
import { createOfflineCommandOutbox, QueuedOfflineCommand } from "./commandOutbox"
import { deliverOfflineCommand } from "./deliverCommand"

const FILE = "document/offline-command-outbox/queue.json"

const Queue = Schema.fromJsonString(Schema.Array(Schema.Unknown))

const read = async (): Promise<ReadonlyArray<QueuedOfflineCommand>> => {
  const text = await files.readText(FILE)
  const entries = text === null ? [] : Option.getOrElse(Schema.decodeUnknownOption(Queue)(text), () => [])
  return entries.flatMap((entry) => Option.toArray(Schema.decodeUnknownOption(QueuedOfflineCommand)(entry)))
}

/** What waits for the mailbox, in the order in which it was decided. */
export const offlineCommandsAtom = Atom.make<ReadonlyArray<QueuedOfflineCommand>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:offline-commands")
)

type GivenUp = (command: QueuedOfflineCommand) => void

const givenUp = new Set<GivenUp>()

/** For whoever shows what a command will do before it has been done. The result ends it. */
export const subscribeGivenUpCommands = (listener: GivenUp): (() => void) => {
  givenUp.add(listener)
  return () => void givenUp.delete(listener)
}

export const offlineCommandOutbox = createOfflineCommandOutbox({
  load: read,
  save: (commands) => files.write(FILE, JSON.stringify(commands)),
  accountId: getAccountUserId,
  now: () => Date.now(),
  makeId: uuidv4,
  deliver: deliverOfflineCommand,
  onChange: (commands) => appAtomRegistry.set(offlineCommandsAtom, commands),
  onGivenUp: (command) => {
    for (const listener of givenUp) listener(command)
  }
})

/** Keeps a command for a computer that is away, and sends it as soon as the mailbox takes it. */
export const enqueueOfflineCommand = offlineCommandOutbox.enqueue
