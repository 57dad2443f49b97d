import { cutText } from "../../theme/text/cutText"
import type { ThreadFeedActivity } from "../entries/feedActivity"
import { workEntryRowLabel, workEntryStepHeadline } from "../entries/stepTexts"
import { isApproval } from "../rows/runSummary"
import type { ThreadFeedRow, WorkGroupStep } from "../rows/threadFeedRow"
import { toolGroupAction } from "../rows/toolGroups"
import { getQuestionAnswerPreview } from "../worklog/questionAnswers"
import type { WorkLogEntry } from "../worklog/workLogEntry"

/** The steps that the sheet is to show: those of a group, or a single one. */
export type WorkStepsSheetTarget =
  | { readonly kind: "group"; readonly groupId: string }
  | { readonly kind: "row"; readonly rowId: string }

export interface WorkStepsSheetContent {
  readonly title: string
  /** The steps of a group also say which of them is running, and which was left undone. */
  readonly steps: ReadonlyArray<ThreadFeedActivity & Partial<Pick<WorkGroupStep, "live" | "unfinished">>>
}

export const workStepsSheetKey = (target: WorkStepsSheetTarget): string =>
  target.kind === "group" ? `group:${target.groupId}` : `row:${target.rowId}`

/** Null once the steps have left the feed. */
export const resolveWorkStepsSheet = (
  rows: ReadonlyArray<ThreadFeedRow>,
  target: WorkStepsSheetTarget
): WorkStepsSheetContent | null => {
  for (const row of rows) {
    if (target.kind === "group") {
      if (row.type === "work-toggle" && row.groupId === target.groupId) {
        return { title: row.summary, steps: row.steps }
      }
      continue
    }
    const step = row.type === "activity-group" && row.activities.find(({ id }) => id === target.rowId)
    if (step) return { title: workEntryRowLabel(step.workEntry), steps: [step] }
  }
  return null
}

const PICTURE = /\.(?:avif|bmp|gif|heic|jpe?g|png|svg|tiff?|webp)(?:[?#].*)?$/i

/** The picture that the agent has looked at in this step. */
export const workEntryViewedImagePath = (entry: WorkLogEntry): string | null => {
  const candidates = [entry.viewedImagePath, toolGroupAction(entry) === "read" ? entry.detail : undefined]
  const path = candidates.find(
    (text) => text !== undefined && !/[\r\n]/.test(text.trim()) && PICTURE.test(text.trim())
  )
  return path?.trim() ?? null
}

/** Whether there is more than a text to show. */
const hasMoreThanText = ({ workEntry }: ThreadFeedActivity): boolean =>
  workEntryViewedImagePath(workEntry) !== null ||
  workEntry.questionAnswer !== undefined ||
  (workEntry.veskora?.webResults ?? []).length > 0

/** How the user decided a request, if the title only says what was requested. */
const decisionOn = (entry: WorkLogEntry, title: string): string | null =>
  isApproval(entry) && entry.label !== title ? entry.label : null

/** The most letters of a detail that are shown. With a longer text, a phone stands still for seconds, or ends the app. */
const LONGEST_DETAIL = 50_000

const beginningOf = (detail: string | null): string | null =>
  detail === null || detail.length <= LONGEST_DETAIL
    ? detail
    : `${cutText(detail, LONGEST_DETAIL)}…\n\n（内容太长，后面的请在电脑上看）`

interface WorkStepTexts {
  readonly title: string
  /** The result of the step. */
  readonly result: string | null
  /** Whether a press shows more. */
  readonly canExpand: boolean
  /** The text that a press shows, besides pictures, answers and search results. */
  readonly getDetail: () => string | null
}

export const workStepTexts = (step: ThreadFeedActivity): WorkStepTexts => {
  const { questionAnswer } = step.workEntry
  const { result, title } = workEntryStepHeadline(step.workEntry)
  const preview = questionAnswer === undefined ? null : getQuestionAnswerPreview(questionAnswer) || null
  return {
    title,
    result: result ?? preview ?? decisionOn(step.workEntry, title),
    // Often all that is known of a step stands in its title.
    canExpand: hasMoreThanText(step) || (result === null && step.canExpand && step.getFullDetail() !== null),
    getDetail: () => (result === null ? beginningOf(step.getFullDetail()) : null)
  }
}
