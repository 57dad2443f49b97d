import { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import {
  ProviderApprovalDecision,
  type ProviderApprovalOption,
  ProviderRequestKind
} from "@quarnix/contracts/orchestration/turnInputs"
import { compareText } from "@quarnix/shared/compareText"
import { isFilled, isJsonObject } from "@quarnix/shared/jsonFields"
import * as Schema from "effect/Schema"
import { withTurningSignsSeen } from "../../platform/screen/turningSigns"

// What the agent waits for. A computer reports each request, and how it ended, only as activities of the thread. They
// are free-form: what is malformed is skipped, and never keeps the rest from the user.

/** A request of the agent for permission. */
export interface PendingApproval {
  readonly requestId: ApprovalRequestId
  readonly requestKind: ProviderRequestKind
  readonly createdAt: string
  /** What exactly the agent wants to do. */
  readonly detail?: string
  readonly appName?: string
  readonly options?: ReadonlyArray<ProviderApprovalOption>
  readonly veskora?: object
  /** How many decisions the computer took, but could not pass on to the agent. */
  readonly failedAnswers: number
}

export interface PendingQuestionOption {
  readonly label: string
  readonly description: string
  readonly value?: string
  readonly recommended?: boolean
  /** Set if the description was added to the label, as another option has the same one. The computer doesn't know this label. */
  readonly isToldApart?: true
}

export interface PendingQuestion {
  readonly id: string
  readonly header: string
  readonly question: string
  readonly options: ReadonlyArray<PendingQuestionOption>
  readonly multiSelect: boolean
  /** Only false forbids an answer in the user's own words. */
  readonly allowCustomAnswer?: boolean
}

/** A request of the agent with one or more questions. */
export interface PendingUserInput {
  readonly requestId: ApprovalRequestId
  readonly createdAt: string
  readonly questions: ReadonlyArray<PendingQuestion>
  readonly reason?: string
  /** True if the user may close the questions without an answer. */
  readonly dismissible: boolean
  /** How many answers the computer took, but could not pass on to the agent. */
  readonly failedAnswers: number
}

interface PendingRequests {
  /** Both lists begin with the oldest request. */
  readonly approvals: ReadonlyArray<PendingApproval>
  readonly userInputs: ReadonlyArray<PendingUserInput>
}

type Payload = { readonly [key: PropertyKey]: unknown }

const KIND_OF_REQUEST_TYPE: Readonly<Record<string, ProviderRequestKind>> = {
  command_execution_approval: "command",
  exec_command_approval: "command",
  dynamic_tool_call: "command",
  file_read_approval: "file-read",
  file_change_approval: "file-change",
  apply_patch_approval: "file-change",
  mcp_elicitation_approval: "mcp-elicitation"
}

export const requestKindFromRequestType = (requestType: unknown): ProviderRequestKind | undefined =>
  typeof requestType === "string" && Object.hasOwn(KIND_OF_REQUEST_TYPE, requestType)
    ? KIND_OF_REQUEST_TYPE[requestType]
    : undefined

/** Requests of these types are answered elsewhere. */
const NO_APPROVALS: ReadonlyArray<unknown> = ["tool_user_input", "auth_tokens_refresh"]

/** An answer that fails with one of these came too late: nobody waits for it any more. */
const STALE = {
  "provider.approval.respond.failed": [
    "stale pending approval request",
    "unknown pending approval request",
    "unknown pending permission request",
    "unknown pending codex approval request"
  ],
  "provider.user-input.respond.failed": [
    "stale pending user-input request",
    "unknown pending user-input request",
    "unknown pending user input request",
    "unknown pending codex user input request"
  ]
} as const

const isStaleRequestFailure = (kind: keyof typeof STALE, { detail }: Payload) =>
  typeof detail === "string" && STALE[kind].some((phrase) => detail.toLowerCase().includes(phrase))

/** Whether an activity says that an answer came too late. */
export const endsRequest = ({ kind, payload }: OrchestrationThreadActivity): boolean =>
  (kind === "provider.approval.respond.failed" || kind === "provider.user-input.respond.failed") &&
  isJsonObject(payload) &&
  isStaleRequestFailure(kind, payload)

const isRequestKind = Schema.is(ProviderRequestKind)
const isRequestId = Schema.is(ApprovalRequestId)
const isDecision = Schema.is(ProviderApprovalDecision)

/** Only the first lines of a long text show at once. Empty ones would hide what stands below them. */
const EMPTY_LINES = /(\r?\n)(?:\s*\n)+/g

const asWritten = (text: string): string => withTurningSignsSeen(text).replace(EMPTY_LINES, "$1")

const isApprovalOption = (option: unknown): option is ProviderApprovalOption =>
  isJsonObject(option) &&
  isDecision(option["decision"]) &&
  isFilled(option["label"]) &&
  (option["warning"] === undefined || isFilled(option["warning"]))

const approvalFrom = (requestId: ApprovalRequestId, createdAt: string, payload: Payload): PendingApproval => {
  const { appName, detail, requestKind, requestType, veskora } = payload
  const options = Array.isArray(payload["options"]) ? payload["options"].filter(isApprovalOption) : []
  return {
    requestId,
    requestKind: isRequestKind(requestKind)
      ? requestKind
      : (requestKindFromRequestType(requestType) ?? "command"),
    createdAt,
    ...(isFilled(detail) && { detail: asWritten(detail) }),
    ...(isFilled(appName) && { appName }),
    ...(options.length > 0 && { options }),
    ...(isJsonObject(veskora) && { veskora }),
    failedAnswers: 0
  }
}

/** Reads an option. Only its label is required: the user might have chosen the very option that is left out. */
const optionFrom = (option: unknown): ReadonlyArray<PendingQuestionOption> => {
  const { description, label, recommended, value } = isJsonObject(option) ? option : { label: option }
  if (typeof label !== "string" || (value !== undefined && typeof value !== "string")) return []
  return [
    {
      label,
      description: typeof description === "string" ? description : "",
      ...(value !== undefined && { value }),
      ...(typeof recommended === "boolean" && { recommended })
    }
  ]
}

/**
 * Adds the description to options with the same label, so that the user can tell them apart. If the label itself is
 * the answer, and the computer takes no other text, it stays as it is.
 */
const toldApart = (
  options: ReadonlyArray<PendingQuestionOption>,
  allowsWords: boolean
): ReadonlyArray<PendingQuestionOption> => {
  const names = options.map(({ label }) => label.trim())
  return options.map((option, index) => {
    const [name, more] = [names[index]!, option.description.trim()]
    const isAlone = names.indexOf(name) === names.lastIndexOf(name)
    if (isAlone || more === "" || more === name || (option.value === undefined && !allowsWords)) return option
    return { ...option, label: `${name}（${more}）`, description: "", isToldApart: true }
  })
}

/** What may be chosen to answer a question, as the user reads it. */
export const optionsOf = ({ allowCustomAnswer, options }: Payload): ReadonlyArray<PendingQuestionOption> =>
  Array.isArray(options) ? toldApart(options.flatMap(optionFrom), allowCustomAnswer !== false) : []

const questionFrom = (asked: unknown): ReadonlyArray<PendingQuestion> => {
  if (!isJsonObject(asked) || !Array.isArray(asked["options"])) return []
  const { allowCustomAnswer, header = "", id, multiSelect, question } = asked
  if (typeof id !== "string" || typeof header !== "string" || typeof question !== "string") return []
  const options = optionsOf(asked)
  // The user could not answer such a question.
  if (options.length === 0 && allowCustomAnswer === false) return []
  return [
    {
      id,
      header,
      question,
      options,
      multiSelect: multiSelect === true,
      ...(typeof allowCustomAnswer === "boolean" && { allowCustomAnswer })
    }
  ]
}

const parseQuestions = (questions: unknown): ReadonlyArray<PendingQuestion> =>
  Array.isArray(questions) ? questions.flatMap(questionFrom) : []

/** Requests by their ids. One that was closed stays so, also when it is listed after its own end. */
class OpenRequests<Request extends { readonly createdAt: string; readonly failedAnswers: number }> {
  readonly #open = new Map<ApprovalRequestId, Request>()
  readonly #closed = new Set<ApprovalRequestId>()

  open(requestId: ApprovalRequestId, request: Request) {
    if (!this.#closed.has(requestId)) this.#open.set(requestId, request)
  }

  noteFailure(requestId: ApprovalRequestId) {
    const request = this.#open.get(requestId)
    if (request === undefined) return
    this.#open.set(requestId, { ...request, failedAnswers: request.failedAnswers + 1 })
  }

  close(requestId: ApprovalRequestId) {
    this.#closed.add(requestId)
    this.#open.delete(requestId)
  }

  oldestFirst(): ReadonlyArray<Request> {
    return [...this.#open.values()].toSorted((a, b) => compareText(a.createdAt, b.createdAt))
  }
}

/** What is still open of all that the agent has asked the user. */
export const derivePendingRequests = (
  activities: ReadonlyArray<OrchestrationThreadActivity>
): PendingRequests => {
  const approvals = new OpenRequests<PendingApproval>()
  const userInputs = new OpenRequests<PendingUserInput>()
  for (const { createdAt, kind, payload } of activities) {
    if (!isJsonObject(payload) || !isRequestId(payload["requestId"])) continue
    const { requestId } = payload
    switch (kind) {
      case "approval.requested":
        if (!NO_APPROVALS.includes(payload["requestType"])) {
          approvals.open(requestId, approvalFrom(requestId, createdAt, payload))
        }
        break
      case "approval.resolved":
        approvals.close(requestId)
        break
      case "provider.approval.respond.failed":
        if (isStaleRequestFailure(kind, payload)) approvals.close(requestId)
        else approvals.noteFailure(requestId)
        break
      case "user-input.requested": {
        const questions = parseQuestions(payload["questions"])
        const reason = typeof payload["reason"] === "string" ? payload["reason"].trim() : ""
        if (questions.length > 0) {
          userInputs.open(requestId, {
            requestId,
            createdAt,
            questions,
            ...(reason !== "" && { reason }),
            dismissible: payload["responseMode"] === "message",
            failedAnswers: 0
          })
        }
        break
      }
      case "user-input.resolved":
        userInputs.close(requestId)
        break
      case "provider.user-input.respond.failed":
        if (isStaleRequestFailure(kind, payload)) userInputs.close(requestId)
        else userInputs.noteFailure(requestId)
        break
    }
  }
  return { approvals: approvals.oldestFirst(), userInputs: userInputs.oldestFirst() }
}

/** Leaves out answers that the computer had taken and could not pass on: the agent has never heard them. */
export const withoutLostAnswers = (
  activities: ReadonlyArray<OrchestrationThreadActivity>
): ReadonlyArray<OrchestrationThreadActivity> => {
  if (!activities.some(({ kind }) => kind === "provider.user-input.respond.failed")) return activities
  /** By request, the failures for which no answer has been found yet. */
  const failures = new Map<unknown, number>()
  return activities
    .toReversed()
    .filter(({ kind, payload }) => {
      const requestId = isJsonObject(payload) ? payload["requestId"] : undefined
      const count = failures.get(requestId) ?? 0
      if (kind === "provider.user-input.respond.failed") failures.set(requestId, count + 1)
      // Answers that fail after the request was resolved came from somebody who was late.
      if (kind === "user-input.resolved") failures.delete(requestId)
      if (kind !== "user-input.answer-submitted" || count === 0) return true
      failures.set(requestId, count - 1)
      return false
    })
    .toReversed()
}

/** What the activities of a thread tell of one request with questions. */
interface UserInputHistory {
  /** The answers by the ids of their questions. Null at first: a computer closes a request before it tells the answers. */
  readonly answers: Readonly<Record<string, unknown>> | null
  /** How many answers could not be passed on to the agent. */
  readonly failedAnswers: number
  readonly names: (attachmentId: string) => boolean
}

/** Null if no activity is about the request. It may be older than the turns that the phone has loaded. */
export const userInputHistory = (
  activities: ReadonlyArray<OrchestrationThreadActivity>,
  requestId: string
): UserInputHistory | null => {
  const own = activities.filter(({ payload }) => isJsonObject(payload) && payload["requestId"] === requestId)
  if (own.length === 0) return null
  const payloads = withoutLostAnswers(own).map(({ payload }) => payload as Payload)
  const { answers = null } = payloads.findLast((payload) => isJsonObject(payload["answers"])) ?? {}
  return {
    answers: answers as UserInputHistory["answers"],
    failedAnswers: own.filter(({ kind }) => kind === "provider.user-input.respond.failed").length,
    names: (attachmentId) => JSON.stringify(payloads).includes(attachmentId)
  }
}
