import { OrchestrationGetSnapshotError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type {
  OrchestrationShellStreamItem,
  OrchestrationSubscribeShellInput,
  OrchestrationSubscribeThreadInput,
  OrchestrationThreadStreamItem
} from "@quarnix/contracts/orchestration/orchestrationStreams"
import * as Stream from "effect/Stream"
import { plainItems } from "../blocks/plainReplies.ts"
import { followChanges, type OnChanged } from "../followChanges.ts"
import type { Orchestration } from "./orchestration.ts"
import { threadPage } from "./threadPages.ts"

const SYNCHRONIZED = { kind: "synchronized" } as const

export const shellStream = (
  orchestration: Orchestration,
  onChanged: OnChanged,
  { afterSequence, requestCompletionMarker = false }: OrchestrationSubscribeShellInput
): Stream.Stream<OrchestrationShellStreamItem> => {
  let position = afterSequence
  let marks = requestCompletionMarker
  return followChanges(onChanged, () => {
    const items: Array<OrchestrationShellStreamItem> = []
    // A client that is ahead of this log knows an older one, from before the computer was reset.
    if (position === undefined || position > orchestration.sequence) {
      items.push({ kind: "snapshot", snapshot: orchestration.shellSnapshot() })
    } else {
      items.push(...orchestration.shellChangesAfter(position))
    }
    position = orchestration.sequence
    if (marks) items.push(SYNCHRONIZED)
    marks = false
    return items
  })
}

/** `drawsCards` is asked each time: a phone says what it can do once it is connected. */
export const threadStream = (
  orchestration: Orchestration,
  onChanged: OnChanged,
  input: OrchestrationSubscribeThreadInput,
  drawsCards: () => boolean
): Stream.Stream<OrchestrationThreadStreamItem, OrchestrationGetSnapshotError> => {
  const { threadId, turnLimit } = input
  let position = input.afterSequence
  let marks = input.requestCompletionMarker ?? false
  if (orchestration.threadSequence(threadId) === 0) {
    return Stream.fail(new OrchestrationGetSnapshotError({ message: "这台电脑上没有这个对话。" }))
  }
  const textOf = (messageId: string) =>
    orchestration.threads.get(threadId)?.messages.find(({ id }) => id === messageId)?.text ?? ""
  return followChanges(onChanged, () => {
    const items: Array<OrchestrationThreadStreamItem> = []
    const startsOver = position === undefined || position > orchestration.sequence
    const snapshot = startsOver
      ? threadPage(orchestration, threadId, turnLimit === undefined ? {} : { turnLimit })
      : undefined
    if (snapshot !== undefined) {
      items.push({ kind: "snapshot", snapshot })
    } else {
      // A deleted thread has no snapshot any more, but its last event says what became of it.
      const since = startsOver ? orchestration.threadSequence(threadId) - 1 : (position ?? 0)
      for (const event of orchestration.eventsAfter(since, threadId)) items.push({ kind: "event", event })
    }
    position = orchestration.sequence
    if (marks) items.push(SYNCHRONIZED)
    marks = false
    return drawsCards() ? items : items.flatMap((item) => plainItems(item, textOf))
  })
}
