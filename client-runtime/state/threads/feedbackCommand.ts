import type * as AsyncResult from "effect/reactivity/AsyncResult"
import { isAtomCommandInterrupted, squashAtomCommandFailure } from "../commandResult.ts"

// "/feedback" in the composer reports a thread to the provider of its agent, in place of a message to the agent.

const COMMAND = /^\/feedback(?:\s+(?<reason>[^]*))?$/i

/** Reads the command and the reason behind it. Null for an ordinary message. */
export const parseCodexFeedbackCommand = (text: string): { readonly reason?: string } | null => {
  const match = COMMAND.exec(text.trim())
  if (match === null) return null
  const reason = match.groups?.["reason"]
  return reason ? { reason } : {}
}

type FeedbackProgress =
  | { readonly status: "uploading" | "interrupted" }
  | { readonly status: "sent"; readonly feedbackId: string }
  | { readonly status: "failed"; readonly errorMessage: string }

interface FeedbackNotice {
  readonly title: string
  readonly description?: string
}

export const codexFeedbackNotice = (progress: FeedbackProgress): FeedbackNotice | null => {
  switch (progress.status) {
    case "uploading":
      return { title: "Sending feedback to OpenAI..." }
    case "sent":
      return { title: "Feedback sent to OpenAI", description: `Thread ID: ${progress.feedbackId}` }
    case "failed":
      return { title: "Could not send feedback to OpenAI", description: progress.errorMessage }
    case "interrupted":
      return null
  }
}

const progressOf = (
  result: AsyncResult.AsyncResult<{ readonly feedbackId: string }, unknown>
): FeedbackProgress => {
  if (result._tag === "Success") return { status: "sent", feedbackId: result.value.feedbackId }
  if (result._tag === "Initial" || isAtomCommandInterrupted(result)) return { status: "interrupted" }
  const error = squashAtomCommandFailure(result)
  return { status: "failed", errorMessage: error instanceof Error ? error.message : "An error occurred." }
}

/** The draft goes before the upload starts, so that the command is not sent a second time meanwhile. */
export const submitCodexFeedback = async <Submission extends object, E>({
  clearDraft,
  onUpdate,
  submission,
  upload
}: {
  readonly submission: Submission
  readonly onUpdate: (submission: Submission & FeedbackProgress) => void
  readonly clearDraft: () => void
  readonly upload: () => Promise<AsyncResult.AsyncResult<{ readonly feedbackId: string }, E>>
}): Promise<AsyncResult.AsyncResult<{ readonly feedbackId: string }, E>> => {
  onUpdate({ ...submission, status: "uploading" })
  clearDraft()
  const result = await upload()
  onUpdate({ ...submission, ...progressOf(result) })
  return result
}
