import { LONG_WORK_LIMIT } from "@quarnix/client-runtime/rpc/environmentRpc"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  VeskoraAssistantDecision,
  VeskoraAssistantDecisionPatch
} from "@quarnix/contracts/product/assistantMethods"
import type {
  VeskoraAssistantCard,
  VeskoraAssistantMessage
} from "@quarnix/contracts/product/assistantSnapshot"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../../connection/computerMethod"
import { beginAttempt, endAttempt } from "../../kept/attempts"
import { keptName } from "../../kept/keptStore"
import { keptValues } from "../../kept/keptValues"
import { isApproval, NOT_DONE, whyNotDone, type WhyNotDone } from "../../mailbox/commands/callComputer"
import type { OperationInput } from "../../mailbox/commands/operation"
import { decide } from "../../mailbox/decide"
import { UserFacingError, userFacingErrorText } from "../../theme/text/errorTexts"
import { cardName, keptOfCard, rememberApproved, takeBackApproved } from "../cards/keptCard"
import { headlineText } from "../rules/assistantCardView"
import { refreshAssistant } from "./assistantAtom"
import { reachSoon } from "./stewardReach"

// All that a steward can be asked to do. Nothing here rejects: a screen gets the sentence that it shows.

export type AssistantCommandResult =
  | {
      readonly ok: true
      /** True if the computer is away, and will do it when it is back. */
      readonly queuedOffline?: true
    }
  | (WhyNotDone & {
      readonly ok: false
      /** False if the computer has refused it, or was not asked. */
      readonly isUnconfirmed?: boolean
    })

const RANDOM_DIGITS = 8

/** By this id a computer recognises a command that it has already carried out. */
export const newCommandId = (): string => {
  const random = Math.random().toString(36).slice(2).padEnd(RANDOM_DIGITS, "0")
  return `m-${Date.now().toString(36)}-${random.slice(0, RANDOM_DIGITS)}`
}

/** A command that is repeated within this time after a lost connection counts as a retry and keeps its id. */
const SAME_ATTEMPT_MS = 10 * 60_000

type DecidedOperation = "assistant.decide" | "assistant.answer" | "assistant.sendPrompt"

interface HowToDecide {
  /** For a command that is stored with its id until the computer has it. */
  readonly commandId?: string | undefined
  readonly title?: string | undefined
  readonly chosen?: string | undefined
  readonly mayWait?: boolean
  readonly isKept?: boolean
}

/** `about` is the id of the card or case. Only the last command about it can be retried under the same id. */
const decideNowOrLater = async <Operation extends DecidedOperation>(
  environmentId: string,
  op: Operation,
  about: string,
  input: Omit<OperationInput<Operation>, "commandId">,
  { chosen, commandId, isKept = commandId !== undefined, mayWait = true, title }: HowToDecide = {}
): Promise<AssistantCommandResult> => {
  const attempt = keptName(environmentId, op, about)
  const id =
    commandId ??
    (await beginAttempt(attempt, JSON.stringify(input), {
      longestMs: SAME_ATTEMPT_MS,
      makeId: newCommandId
    }))
  await reachSoon(environmentId, mayWait)
  const payload = { commandId: id, ...input } as OperationInput<Operation>
  const decided = await decide({ environmentId, id, op, payload, title, chosen, mayWait, isKept })
  // The phone asks for the cards after a refusal, too: what the lawyer saw may have been out of date.
  void refreshAssistant(environmentId)
  if (decided.ok || !decided.isUnconfirmed) endAttempt(attempt)
  if (!decided.ok) return decided
  return decided.reply === null ? { ok: true, queuedOffline: true } : { ok: true }
}

/** For a card without a version: the computer could not tell which card, or which state of it, was decided on. */
const NOT_FROM_HERE: AssistantCommandResult = { ok: false, message: "这一项请到电脑上处理。" }

export const decideAssistantCard = async ({
  card,
  commandId,
  decision,
  environmentId,
  patch
}: {
  readonly environmentId: string
  readonly card: Pick<VeskoraAssistantCard, "id" | "version"> &
    Partial<Pick<VeskoraAssistantCard, "headline">>
  readonly decision: VeskoraAssistantDecision
  readonly patch?: VeskoraAssistantDecisionPatch | undefined
  /** Given for a decision that may be sent again after a restart. */
  readonly commandId?: string
}): Promise<AssistantCommandResult> => {
  const { id: cardId, version } = card
  if (version === undefined) return NOT_FROM_HERE
  const input = { cardId, version, decision, ...(patch && { patch }) }
  if (isApproval({ decision })) rememberApproved(environmentId, card)
  const result = await decideNowOrLater(environmentId, "assistant.decide", card.id, input, {
    commandId,
    title: headlineText({ headline: card.headline ?? [] }),
    // A card that is only put off or taken back keeps its choices for when it comes back.
    chosen: decision === "snooze" || decision === "undo" ? undefined : keptOfCard(environmentId, card)
  })
  if (result.ok && decision === "undo") takeBackApproved(environmentId, card)
  return result
}

export const answerAssistantCard = ({
  card,
  environmentId,
  optionIds,
  text
}: {
  readonly environmentId: string
  readonly card: VeskoraAssistantCard
  readonly optionIds: ReadonlyArray<string>
  readonly text?: string | null
}): Promise<AssistantCommandResult> => {
  const { id: cardId, version } = card
  if (version === undefined) return Promise.resolve(NOT_FROM_HERE)
  const input = { cardId, version, optionIds, ...(text !== undefined && { text }) }
  return decideNowOrLater(environmentId, "assistant.answer", cardId, input, {
    title: headlineText(card),
    chosen: cardName(environmentId, card)
  })
}

/** The name under which `beginAttempt` knows the last question to each steward, by the id of the steward's computer. */
const lastAsked = new Map<string, string>()

export const sendAssistantPrompt = ({
  attachmentIds = [],
  environmentId,
  isKept = false,
  projectId,
  text
}: {
  readonly environmentId: string
  readonly text: string
  readonly attachmentIds?: ReadonlyArray<string>
  /** The case that the question is about, or null. */
  readonly projectId?: string | null
  /** True if the text stays in the field until the computer has it. */
  readonly isKept?: boolean
}): Promise<AssistantCommandResult> => {
  const hasAttachments = attachmentIds.length > 0
  const input = {
    text,
    ...(hasAttachments && { attachmentIds }),
    ...(projectId !== undefined && { projectId })
  }
  // Uploaded files lie on the computer, and may be gone by the time it is back.
  const mayWait = !hasAttachments && text.trim() !== ""
  lastAsked.set(environmentId, keptName(environmentId, "assistant.sendPrompt", projectId ?? ""))
  return decideNowOrLater(environmentId, "assistant.sendPrompt", projectId ?? "", input, { isKept, mayWait })
}

const cancel = computerMethod(WS_METHODS.veskoraAssistantCancel)
const retry = computerMethod(WS_METHODS.veskoraAssistantRetry)
const runPatrol = computerMethod(WS_METHODS.veskoraAssistantRunPatrol, LONG_WORK_LIMIT)
const toggleRoutine = computerMethod(WS_METHODS.veskoraAssistantToggleRoutine)
const setAutonomyTier = computerMethod(WS_METHODS.veskoraAssistantSetAutonomyTier)
const readHistoryDay = computerMethod(WS_METHODS.veskoraAssistantHistoryDay)

/** Asks for something that only a connected computer can do. It shows as done once the steward says so itself. */
const doNow = async <Input>(
  ask: (environmentId: EnvironmentId, input: Input) => Promise<{ readonly ok: boolean }>,
  environmentId: string,
  input: Input
): Promise<AssistantCommandResult> => {
  try {
    await reachSoon(environmentId)
    const { ok } = await ask(EnvironmentId.make(environmentId), input)
    if (!ok) throw new UserFacingError(NOT_DONE)
    await refreshAssistant(environmentId)
    return { ok: true }
  } catch (error) {
    void refreshAssistant(environmentId)
    return { ok: false, ...whyNotDone(error) }
  }
}

/** Stops what the steward is answering. */
export const cancelAssistantRun = async (environmentId: string): Promise<AssistantCommandResult> => {
  const result = await doNow(cancel, environmentId, {})
  // The question had arrived. Sent again under its id, it would get no answer. An earlier one that was answered keeps its own.
  if (result.ok)
    keptValues.forget(lastAsked.get(environmentId) ?? keptName(environmentId, "assistant.sendPrompt"))
  return result
}

export const retryAssistantRun = (environmentId: string): Promise<AssistantCommandResult> =>
  doNow(retry, environmentId, {})

/** Has the steward go through all cases. */
export const runAssistantPatrol = (environmentId: string): Promise<AssistantCommandResult> =>
  doNow(runPatrol, environmentId, { commandId: newCommandId() })

export const toggleAssistantRoutine = ({
  enabled,
  environmentId,
  routineId
}: {
  readonly environmentId: string
  readonly routineId: string
  readonly enabled: boolean
}): Promise<AssistantCommandResult> =>
  doNow(toggleRoutine, environmentId, { commandId: newCommandId(), routineId, enabled })

export const setAssistantAutonomyTier = ({
  environmentId,
  ruleId,
  tier
}: {
  readonly environmentId: string
  readonly ruleId: string
  readonly tier: "auto" | "instruct" | "ask" | "human_only"
}): Promise<AssistantCommandResult> =>
  doNow(setAutonomyTier, environmentId, { commandId: newCommandId(), ruleId, tier })

type AssistantHistoryDay =
  | {
      readonly ok: true
      readonly date: string
      readonly summary: string | null
      readonly messages: ReadonlyArray<VeskoraAssistantMessage>
    }
  | { readonly ok: false; readonly message: string }

/** What was said on a past day, written YYYY-MM-DD. */
export const fetchAssistantHistoryDay = async ({
  date,
  environmentId
}: {
  readonly environmentId: string
  readonly date: string
}): Promise<AssistantHistoryDay> => {
  try {
    const day = await readHistoryDay(EnvironmentId.make(environmentId), { date })
    return { ok: true, date: day.date, summary: day.summary ?? null, messages: day.messages }
  } catch (error) {
    return { ok: false, message: userFacingErrorText(error, NOT_DONE) }
  }
}
