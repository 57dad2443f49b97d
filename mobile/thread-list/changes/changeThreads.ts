import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { subjectOf, ThreadChange } from "@quarnix/client-runtime/state/threads/threadChanges"
import { CommandId, type EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Schema from "effect/Schema"
import { whenBack } from "../../connection/away"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { environmentShell } from "../../connection/environmentShells"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { threadChangesAtom } from "../../connection/threadChanges"
import { keptValues, waitingName } from "../../kept/keptValues"
import { uuidv4 } from "../../persistence/identifiers"
import { showTopToast } from "../../theme/overlays/topToast"
import { leavingThreadsAtom, slidOut } from "./leavingThreads"

// A change to a conversation is saved on the phone before any list shows it. It stays saved until the computer shows it too,
// or somebody has decided otherwise: `sendThreadChanges.ts`.

const isChanges = Schema.is(Schema.Array(ThreadChange))

const nameFor = (environmentId: EnvironmentId) => waitingName(environmentId, "thread-changes")

const keptFor = (environmentId: EnvironmentId): ReadonlyArray<ThreadChange> =>
  keptValues.get(nameFor(environmentId), isChanges) ?? []

/** Presses that lists do not show yet, and whether the row slides out meanwhile. */
const unseen = new Map<string, boolean>()

const show = () => {
  const kept = [...appAtomRegistry.get(environmentCatalog.catalogValueAtom).entries.keys()].flatMap(keptFor)
  appAtomRegistry.set(
    threadChangesAtom,
    kept.filter(({ press }) => !unseen.has(press))
  )
  appAtomRegistry.set(
    leavingThreadsAtom,
    new Set(
      kept.flatMap(({ environmentId, press, threadId }) =>
        unseen.get(press) ? [scopedThreadKey(environmentId, threadId)] : []
      )
    )
  )
}
keptValues.subscribe(show)
appAtomRegistry.subscribe(environmentCatalog.catalogValueAtom, show, { immediate: true })

/** Replaces the changes that wait for a computer. */
export const updateThreadChanges = (
  environmentId: EnvironmentId,
  next: (changes: ReadonlyArray<ThreadChange>) => ReadonlyArray<ThreadChange>
): void => {
  const changes = next(keptFor(environmentId))
  if (changes.length === 0) keptValues.forget(nameFor(environmentId))
  else keptValues.keep(nameFor(environmentId), changes)
}

/** Something that a press does to a conversation. */
export type NewThreadChange = Pick<ThreadChange, "does" | "orderKey" | "snoozedUntil" | "title"> & {
  readonly thread: ScopedThreadShell
}

/**
 * Does all that one press asks for, in this order. Resolves once it shows. The computers do it when they can be reached;
 * what one of them refuses is taken back, with all that comes after it.
 */
export const changeThreads = async (
  changes: ReadonlyArray<NewThreadChange>,
  { slides = false }: { readonly slides?: boolean } = {}
): Promise<void> => {
  const press = uuidv4()
  const pressedAt = new Date().toISOString()
  unseen.set(press, slides)
  for (const { thread, ...change } of changes) {
    const { environmentId, id: threadId } = thread
    const shown =
      appAtomRegistry.get(environmentThreadShells.threadShellAtom({ environmentId, threadId })) ?? thread
    const before = subjectOf(change.does, shown)
    const saidAt = shown.latestUserMessageAt
    const commandId = CommandId.make(uuidv4())
    const made = { ...change, environmentId, threadId, commandId, press, pressedAt, before, saidAt }
    updateThreadChanges(environmentId, (earlier) => [...earlier, made])
  }
  // Changes that a full disk does not take are made all the same, for as long as the app runs.
  const saved = keptValues.flush().then(
    () => true,
    () => false
  )
  await Promise.all([saved, slides && slidOut()])
  unseen.delete(press)
  show()
  const isAway = ({ thread }: NewThreadChange) =>
    !appAtomRegistry.get(environmentShell.stateValueAtom(thread.environmentId)).isConnected
  if (!changes.some(isAway)) return
  if (await saved) showTopToast(`已保存，${whenBack()}自动同步`)
  else showTopToast("还没存好，请先不要关闭梧岚", 6000)
}
