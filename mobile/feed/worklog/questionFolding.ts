import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { UserInputAttachmentAnswerPayload } from "@quarnix/contracts/orchestration/turnInputs"
import { fieldsOf, isFilled, isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"
import * as Schema from "effect/Schema"
import { optionsOf } from "../requests/pendingRequests"
import { foldActivities } from "./foldActivities"
import { projectQuestionToolInput } from "./questionTools"
import { sameAsBefore } from "./sameAsBefore"

// A request with questions leaves several activities, and often the tool call that asked them as well. The user should
// see one step: what was asked, and what she decided.

type Activity = OrchestrationThreadActivity
type Activities = ReadonlyArray<Activity>

const QUESTION_KINDS: ReadonlySet<string> = new Set([
  "user-input.requested",
  "user-input.resolved",
  "user-input.answer-submitted"
])

const isAnswerPayload = Schema.is(UserInputAttachmentAnswerPayload)

/** The labels of a question's options, by the options' values. */
const labelsOf = (question: JsonObject): ReadonlyMap<string, string> =>
  new Map(optionsOf(question).flatMap(({ label, value }) => (value === undefined ? [] : [[value, label]])))

const withLabels = (answer: unknown, labels: ReadonlyMap<string, string>): unknown => {
  if (typeof answer === "string") return labels.get(answer) ?? answer
  if (Array.isArray(answer)) return answer.map((part) => withLabels(part, labels))
  return isJsonObject(answer) && answer["answers"] !== undefined
    ? { ...answer, answers: withLabels(answer["answers"], labels) }
    : answer
}

const answersOf = (group: Activities): JsonObject => {
  const hasAnswers = ({ payload }: Activity) => isJsonObject(fieldsOf(payload)["answers"])
  const told =
    group.findLast((activity) => activity.kind === "user-input.answer-submitted" && hasAnswers(activity)) ??
    group.findLast(hasAnswers)
  return fieldsOf(fieldsOf(told?.payload)["answers"])
}

const foldGroup = (group: Activities): Activity | null => {
  // Maps, because the ids come from other programs: one could be "__proto__".
  const texts = new Map<string, unknown>()
  const questions = new Map<string, JsonObject>()
  const attachments = new Map<string, unknown>()
  for (const { payload } of group) {
    const told = fieldsOf(payload)
    for (const [id, text] of Object.entries(fieldsOf(told["questionTextById"]))) texts.set(id, text)
    for (const question of Array.isArray(told["questions"]) ? told["questions"] : []) {
      if (!isJsonObject(question) || typeof question["id"] !== "string") continue
      questions.set(question["id"], question)
      if (typeof question["question"] === "string") texts.set(question["id"], question["question"])
    }
    for (const [id, files] of Object.entries(fieldsOf(told["attachmentsByQuestionId"]))) {
      attachments.set(id, files)
    }
  }
  const answers = Object.entries(answersOf(group)).map(([id, answer]) => {
    const question = questions.get(id)
    return [id, question === undefined ? answer : withLabels(answer, labelsOf(question))] as const
  })
  const first = group[0]!
  const payload = {
    requestId: fieldsOf(first.payload)["requestId"],
    questionTextById: Object.fromEntries(texts),
    answers: Object.fromEntries(answers),
    attachmentsByQuestionId: Object.fromEntries(attachments)
  }
  if (!isAnswerPayload(payload)) return null
  const isOver = group.some(({ kind }) => kind === "user-input.resolved")
  const isAnswered = answers.length > 0 || attachments.size > 0
  return {
    ...first,
    kind: "user-input.answer-submitted",
    tone: "tool",
    summary: isAnswered ? "已回答" : isOver ? "提问已结束" : "等待回答",
    payload
  }
}

/** Equal for two requests with the same questions in the same turn, in whatever order. */
const questionFingerprint = (turnId: string, texts: ReadonlyArray<unknown>): string | null =>
  texts.length > 0 && texts.every(isFilled)
    ? JSON.stringify([turnId, ...texts.map((text) => text.trim()).toSorted()])
    : null

const ENDED_OTHERWISE: ReadonlyArray<unknown> = ["failed", "declined", "stopped", "cancelled"]

const withoutDuplicateQuestionTools = (activities: Activities): Activities => {
  const asked = new Set<string | null>()
  for (const { kind, payload, turnId } of activities) {
    if (kind !== "user-input.answer-submitted" || turnId === null) continue
    asked.add(questionFingerprint(turnId, Object.values(fieldsOf(fieldsOf(payload)["questionTextById"]))))
  }
  asked.delete(null)
  if (asked.size === 0) return activities

  const callOf = ({ kind, payload, turnId }: Activity) => {
    const { toolCallId } = fieldsOf(payload)
    return kind.startsWith("tool.") && turnId !== null && typeof toolCallId === "string"
      ? JSON.stringify([turnId, toolCallId])
      : null
  }
  const repeating = new Set<string>()
  for (const activity of activities) {
    const call = callOf(activity)
    if (call === null) continue
    const { data, title } = fieldsOf(activity.payload)
    const questions = projectQuestionToolInput(data, title)
    if (questions !== null && asked.has(questionFingerprint(activity.turnId!, questions))) repeating.add(call)
  }
  if (repeating.size === 0) return activities
  return activities.filter((activity) => {
    const call = callOf(activity)
    const endedOtherwise = ENDED_OTHERWISE.includes(fieldsOf(activity.payload)["status"])
    return call === null || !repeating.has(call) || activity.tone === "error" || endedOtherwise
  })
}

const foldOnce = sameAsBefore(foldGroup)

/** Joins the activities of each request with questions into one. */
export const foldUserInputActivities = (activities: Activities): Activities =>
  withoutDuplicateQuestionTools(foldActivities(activities, ({ kind }) => QUESTION_KINDS.has(kind), foldOnce))
