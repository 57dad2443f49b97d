import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { isSaved } from "../case-files/papers/paper"
import { papersOnPhone } from "../case-files/papers/papersOnPhone"
import { threadChangesAtom } from "../connection/threadChanges"
import { keptValues } from "../kept/keptValues"
import { offlineCommandsAtom } from "../mailbox/commands/offlineCommands"
import { composerDrafts, composerDraftsAtom } from "../outbox/drafts/composerDrafts"
import { composerDraftEnvironmentId } from "../outbox/drafts/draftKeys"
import { flattenQueuedThreadMessages } from "../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../outbox/queue/threadOutboxManager"
import { runtime } from "../persistence/runtime"
import { localDateKey } from "../theme/time/calendarDate"
import { whyNotAllDatesAtom, workbenchItemsAtom } from "../workbench/data/workbenchAtom"
import { missedWithout } from "../workbench/rules/missedWithout"

/** Names the first of the dates and to-dos that stand on no other computer. */
const missedDates = (environmentId: EnvironmentId, today: string): ReadonlyArray<string> => {
  // A computer that was just paired has not told yet which dates it has for its copy of a case.
  const areAllKnown = appAtomRegistry.get(whyNotAllDatesAtom) === null
  const dates = appAtomRegistry.get(workbenchItemsAtom(today))
  const [first, ...others] = missedWithout(environmentId, dates, today).filter(
    ({ projectTitle }) => areAllKnown || projectTitle === null
  )
  if (first === undefined) return []
  return [`工作台上的“${first.title}”${others.length > 0 ? `等 ${others.length + 1} 件` : ""}`]
}

/** Names for the lawyer what she would lose by removing a computer: her own things that are stored nowhere else. */
export const lostWithComputer = async (environmentId: EnvironmentId): Promise<ReadonlyArray<string>> => {
  const isMeant = (each: { readonly environmentId: string | null }) => each.environmentId === environmentId
  const today = localDateKey(new Date())
  // If no other page has shown them, they are read from the disk meanwhile.
  const letGo = appAtomRegistry.mount(workbenchItemsAtom(today))
  const papers = await runtime.runPromise(papersOnPhone(environmentId)).catch(() => [])
  await composerDrafts.ensureLoaded().catch(() => undefined)
  const dates = missedDates(environmentId, today)
  letGo()
  const queued = flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
  const isBegun = Object.entries(appAtomRegistry.get(composerDraftsAtom)).some(
    ([key, draft]) =>
      (draft.text.trim() !== "" || draft.attachments.length > 0) &&
      composerDraftEnvironmentId(key, queued, draft) === environmentId
  )
  const isDecided =
    appAtomRegistry.get(offlineCommandsAtom).some(isMeant) ||
    appAtomRegistry.get(threadChangesAtom).some(isMeant)
  return [
    ...dates,
    ...(queued.some(isMeant) ? ["还没发出的消息"] : []),
    ...(isBegun ? ["没写完的草稿"] : []),
    ...(keptValues.isBegun(environmentId) ? ["没填完的内容"] : []),
    ...(isDecided ? ["还没同步的操作"] : []),
    ...(papers.some((paper) => paper.isChosen && isSaved(paper)) ? ["你存到手机的材料"] : [])
  ]
}
