import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { recordIn } from "@quarnix/client-runtime/state/places"
import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ProjectId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { caseTitle } from "../../connection/environmentProjects"
import { environmentShell } from "../../connection/environmentShells"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { isComposerDraftEmpty } from "../drafts/composerDraft"
import { composerDrafts, composerDraftsAtom, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import { threadOfDraft } from "../drafts/draftKeys"
import { updateComposerDraftSettings } from "../drafts/draftOperations"
import { lookInto } from "./arrival"
import { goneThreadDraftKey, tellOfNewTask } from "./giveBack"
import { pendingThreadCreationAtom } from "./pendingThreadCreation"

// A conversation that is deleted on another device takes its screen along, and no way leads any more to what was half
// written there. That becomes a new task in the same case.

interface WrittenThread extends ScopedThreadRef {
  /** The keys of the drafts in the conversation's own field, and in the answers to its questions. */
  readonly draftKeys: ReadonlyArray<string>
}

/** The conversations in whose fields something stands, with the lists of their computers. */
const writtenThreadsAtom = Atom.make((get): ReadonlyArray<WrittenThread> => {
  const computers = get(environmentCatalog.catalogValueAtom).entries
  const written = Object.entries(get(composerDraftsAtom)).flatMap(([key, { attachments, text }]) => {
    const thread = text.trim() === "" && attachments.length === 0 ? null : threadOfDraft(key)
    return thread === null || !computers.has(thread.environmentId) ? [] : [{ key, thread }]
  })
  const byThread = Map.groupBy(written, ({ thread }) =>
    scopedThreadKey(thread.environmentId, thread.threadId)
  )
  return [...byThread.values()].map((drafts) => {
    const { thread } = drafts[0]!
    get(environmentShell.stateValueAtom(thread.environmentId))
    return { ...thread, draftKeys: drafts.map(({ key }) => key) }
  })
}).pipe(Atom.withLabel("mobile:written-threads"))

const makeTaskOf = ({ draftKeys, environmentId, threadId }: WrittenThread, projectId: ProjectId) => {
  const taskKey = goneThreadDraftKey(threadId)
  const isFirst = isComposerDraftEmpty(getComposerDraftSnapshot(taskKey))
  const project = { environmentId, projectId, createdAt: new Date().toISOString() }
  for (const key of draftKeys) composerDrafts.move(key, taskKey)
  updateComposerDraftSettings(taskKey, { project })
  if (isFirst) tellOfNewTask("会话已删除", caseTitle({ environmentId, projectId }))
}

/** How long to wait before a computer is asked again that could not say whether a conversation is there. */
const PAUSE_MS = 15_000

/** Makes tasks of the drafts of deleted conversations until the returned function is called. */
export const rescueStrandedDrafts = (): (() => void) => {
  /** The case of each conversation, as its computer last listed it. */
  const cases = new Map<string, ProjectId>()
  /** Conversations that are in no list, and exist all the same or are being asked for. */
  const unlisted = new Set<string>()

  const rescue = async (thread: WrittenThread, key: string) => {
    unlisted.add(key)
    const { kind } = await lookInto(thread, undefined)
    if (kind === "gone") makeTaskOf(thread, cases.get(key) ?? WORKBENCH_PROJECT_ID)
    if (kind === "unknown") setTimeout(() => unlisted.delete(key), PAUSE_MS)
  }

  const look = (threads: ReadonlyArray<WrittenThread>) => {
    for (const thread of threads) {
      const { environmentId, threadId } = thread
      const key = scopedThreadKey(environmentId, threadId)
      const { snapshot, status } = appAtomRegistry.get(environmentShell.stateValueAtom(environmentId))
      const listed = recordIn(snapshot?.threads ?? [], threadId)
      if (listed !== undefined) {
        cases.set(key, listed.projectId)
        unlisted.delete(key)
      } else if (
        status === "live" &&
        !unlisted.has(key) &&
        appAtomRegistry.get(pendingThreadCreationAtom(thread)) === null
      ) {
        void rescue(thread, key)
      }
    }
  }
  return appAtomRegistry.subscribe(writtenThreadsAtom, look, { immediate: true })
}
