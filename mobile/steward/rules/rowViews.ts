import type {
  VeskoraAssistantCard,
  VeskoraAssistantRoutine
} from "@quarnix/contracts/product/assistantSnapshot"
import { fieldsOf } from "@quarnix/shared/jsonFields"
import { formatAssistantClock } from "./assistantTime"
import { cleanStewardCardTitle } from "./cardTitle"
import type { AssistantCardViewModel } from "./cardView"
import { entriesOf, joined, textOf, wordsOf } from "./payload"
import { isOnlyVerb } from "./receiptLabel"

/** What is under way, done or checked regularly, in a row of a list. */
interface AssistantRowView {
  readonly id: string
  readonly title: string
  readonly subtitle: string | null
}

/** `waits` names what the card waits for while its computer can't be reached. */
export const doingRowView = (
  card: VeskoraAssistantCard,
  { projectTitle, title }: AssistantCardViewModel,
  waits: string | null = null
): AssistantRowView => {
  const { done = 0, total = 0 } = card.progress ?? {}
  const progress = total > 0 ? `${done} / ${total}` : null
  return {
    id: card.id,
    title: cleanStewardCardTitle(title),
    subtitle:
      joined([projectTitle, waits ?? progress ?? (card.status === "executing" ? "正在办…" : null)]) || null
  }
}

/**
 * Why a note went to the case that the steward had proposed. Nothing if the result names another case: then the lawyer has chosen
 * that one, and the reason may name a party of the first.
 */
const filingReason = ({ payload, result }: VeskoraAssistantCard): string => {
  const { candidates, selectedProjectId } = fieldsOf(payload)
  const proposed = textOf(selectedProjectId)
  const candidate = entriesOf(candidates).find(
    (each) => proposed !== "" && textOf(each["projectId"]) === proposed
  )
  const said = textOf(result?.summary)
  const isThere = said === "" || isOnlyVerb(said) || said.includes(wordsOf(candidate?.["title"]))
  return isThere ? wordsOf(candidate?.["reason"]) : ""
}

export const doneRowView = (
  card: VeskoraAssistantCard,
  { projectTitle, title }: AssistantCardViewModel,
  now: number
): AssistantRowView => {
  const about = cleanStewardCardTitle(title)
  const result = textOf(card.result?.summary)
  return {
    id: card.id,
    title: isOnlyVerb(result) ? `${result} ${about}` : result || about,
    subtitle:
      joined([
        card.kind === "note_file" ? filingReason(card) : projectTitle,
        formatAssistantClock(card.settledAt, now)
      ]) || null
  }
}

const routineState = (
  { cadence, enabled, nextRunAt, runCount = 0 }: VeskoraAssistantRoutine,
  now: number
): string => {
  if (!enabled) return "已暂停"
  const next = formatAssistantClock(nextRunAt, now)
  return textOf(joined([runCount > 0 ? `已查 ${runCount} 次` : null, next && `下次 ${next}`]), cadence)
}

export const routineRowViews = (
  routines: ReadonlyArray<VeskoraAssistantRoutine>,
  now: number
): ReadonlyArray<AssistantRowView> =>
  routines
    .filter(({ endedAt }) => !endedAt)
    .map((routine) => ({
      id: routine.id,
      title: routine.title,
      subtitle: routineState(routine, now) || null
    }))
