import type { MessageId, ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Cause from "effect/Cause"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as FiberMap from "effect/FiberMap"
import { existsSync, rmSync } from "node:fs"
import { isNamedIn } from "../cases/isNamedIn.ts"
import type { Computer } from "../computer.ts"
import { insideFolder } from "../files/insideFolder.ts"
import { isBusy } from "../orchestration/commandEvents.ts"
import { WORKBENCH } from "../orchestration/seedConversations.ts"
import { openRequests } from "../orchestration/threadShell.ts"
import { answerTo } from "./answers.ts"
import { shortAnswer } from "./shortAnswer.ts"
import { ThreadNotes } from "./threadNotes.ts"
import { titleFrom } from "./titleFrom.ts"
import { AgentFailed, type OpenRequests, TurnWork } from "./turnWork.ts"

/** The name of a switch: what the lawyer decides does not get to the agent, who goes on asking. */
export const ANSWERS_LOST = "answers-lost"

/** How long the agent takes to think of a title. */
const TITLE_MS = 800

/** Ends the turns that were running when the sandbox stopped, with their requests: nothing would finish them. */
const closeAbandonedWork = ({ orchestration }: Computer) => {
  for (const thread of orchestration.threads.values()) {
    if (!isBusy(thread)) continue
    const notes = new ThreadNotes(orchestration, thread.id)
    const turnId = thread.session?.activeTurnId ?? null
    for (const kind of ["approval", "user-input"] as const) {
      for (const requestId of openRequests(thread.activities, kind)) {
        notes.activity(turnId, {
          tone: "info",
          kind: `${kind}.resolved`,
          summary: "请求已失效",
          payload: { requestId }
        })
      }
    }
    for (const message of thread.messages.filter(({ streaming }) => streaming)) {
      const { id: messageId, ...fields } = message
      notes.record({
        type: "thread.message-sent",
        payload: { threadId: thread.id, messageId, ...fields, streaming: false }
      })
    }
    notes.session({ status: "interrupted", lastError: "电脑重新启动，任务已中断。" })
  }
}

/** Follows what is recorded on a computer and does what its threads ask for, one turn at a time in each. */
export const startAgent = Effect.fnUntraced(function* (computer: Computer) {
  const { orchestration, paceMs } = computer
  const workers = yield* FiberMap.make<string>()
  const start = yield* FiberMap.runtime(workers)()
  /** The user's messages that no turn has taken up yet. */
  const waiting = new Map<ThreadId, Array<MessageId>>()
  /** Ends the turn that a thread is at. */
  const stops = new Map<ThreadId, Deferred.Deferred<"interrupted" | "stopped">>()
  const requests = new Map<ThreadId, OpenRequests>()

  const answer = Effect.fnUntraced(function* (notes: ThreadNotes, messageId: MessageId) {
    const { thread, threadId } = notes
    const message = thread?.messages.find(({ id }) => id === messageId)
    if (thread === undefined || message === undefined) return
    const open: OpenRequests = new Map()
    const stop = Deferred.makeUnsafe<"interrupted" | "stopped">()
    requests.set(threadId, open)
    stops.set(threadId, stop)

    const { projects } = orchestration
    // A question that belongs to no case can be about one.
    const named = thread.projectId === WORKBENCH ? projects.values().find(isNamedIn(message.text)) : undefined
    const about = named ?? projects.get(thread.projectId)
    const turn = new TurnWork(computer, notes, open)
    notes.session({ status: "running", activeTurnId: turn.id })
    const script = (computer.kind.answerTo ?? answerTo)(
      {
        text: message.text,
        caseTitle: about?.title ?? "",
        shortAnswer: shortAnswer(computer, message.text, about),
        attachments: (message.attachments ?? []).map(({ name }) => name)
      },
      thread.interactionMode
    )
    yield* turn.run(script).pipe(
      Effect.as("ready" as const),
      Effect.raceFirst(Deferred.await(stop)),
      Effect.matchCauseEffect({
        onSuccess: (ending) => Effect.sync(() => turn.finish(ending)),
        onFailure: (cause) => {
          // The sandbox is ending. `closeAbandonedWork` ends the turn at its next start.
          if (Cause.hasInterruptsOnly(cause)) return Effect.failCause(cause)
          const failure = Cause.squash(cause)
          const isMeant = failure instanceof AgentFailed
          turn.finish("error", isMeant ? failure.message : "助理遇到内部错误，请重试。")
          if (isMeant) return Effect.void
          return Effect.logError("An agent's turn failed.").pipe(
            Effect.annotateLogs({ ...safeErrorLogAttributes(failure) })
          )
        }
      }),
      Effect.ignore
    )
  })

  const work = Effect.fnUntraced(function* (threadId: ThreadId) {
    const notes = new ThreadNotes(orchestration, threadId)
    for (;;) {
      // The client is told of its command first, and then of what comes of it.
      yield* Effect.sleep(paceMs)
      const messageId = waiting.get(threadId)?.shift()
      if (messageId === undefined) return
      yield* answer(notes, messageId)
    }
  })

  const stop = (threadId: ThreadId, ending: "interrupted" | "stopped") => {
    waiting.delete(threadId)
    const running = stops.get(threadId)
    if (running !== undefined) Deferred.doneUnsafe(running, Effect.succeed(ending))
  }

  const writeTitle = (threadId: ThreadId, text: string | undefined, delayMs: number) => {
    const notes = new ThreadNotes(orchestration, threadId)
    start(
      `title of ${threadId}`,
      Effect.delay(
        Effect.sync(() => {
          const words = text ?? notes.thread?.messages.find(({ role }) => role === "user")?.text ?? ""
          const title = titleFrom(words)
          notes.record({
            type: "thread.meta-updated",
            payload: {
              threadId,
              titleRegeneration: null,
              ...(title === "" ? {} : { title }),
              updatedAt: new Date().toISOString()
            }
          })
        }),
        delayMs
      )
    )
  }

  /** Takes away the files that the turns after the checkpoint had made. */
  const revert = (threadId: ThreadId, turnCount: number) => {
    const notes = new ThreadNotes(orchestration, threadId)
    const { thread } = notes
    const folder = thread && orchestration.projects.get(thread.projectId)?.workspaceRoot
    if (thread === undefined || folder === undefined) return
    const isThere = existsSync(folder)
    for (const { checkpointTurnCount, files } of thread.checkpoints) {
      if (checkpointTurnCount <= turnCount || !isThere) continue
      for (const file of files) rmSync(insideFolder(folder, file.path), { force: true })
    }
    notes.record({ type: "thread.reverted", payload: { threadId, turnCount } })
  }

  /**
   * Hands the agent an answer that the computer has already accepted. If the turn that asked is over, nobody takes the
   * answer, and the thread says so.
   */
  const passOn = (
    threadId: ThreadId,
    requestId: string,
    kind: "approval" | "user-input",
    given: unknown
  ): void => {
    const isLost = computer.faults.isOn(ANSWERS_LOST)
    const request = requests.get(threadId)?.get(requestId)
    if (request !== undefined && !isLost) return void Deferred.doneUnsafe(request, Effect.succeed(given))
    new ThreadNotes(orchestration, threadId).activity(null, {
      tone: "error",
      kind: `provider.${kind}.respond.failed`,
      summary: "Provider response failed",
      payload: {
        requestId,
        detail: isLost ? "provider did not respond" : `stale pending ${kind} request: ${requestId}`
      }
    })
  }

  const react = (event: OrchestrationEvent): void => {
    switch (event.type) {
      case "thread.turn-start-requested": {
        const { threadId, messageId, titleSeed } = event.payload
        waiting.set(threadId, [...(waiting.get(threadId) ?? []), messageId])
        start(threadId, work(threadId), { onlyIfMissing: true })
        if (titleSeed !== undefined) writeTitle(threadId, titleSeed, TITLE_MS)
        return
      }
      case "thread.turn-interrupt-requested":
        return stop(event.payload.threadId, "interrupted")
      case "thread.session-stop-requested":
      case "thread.deleted":
        return stop(event.payload.threadId, "stopped")
      case "thread.approval-response-requested": {
        const { threadId, requestId, decision } = event.payload
        return passOn(threadId, requestId, "approval", decision)
      }
      case "thread.user-input-response-requested": {
        const { threadId, requestId } = event.payload
        return passOn(threadId, requestId, "user-input", event.payload)
      }
      case "thread.meta-updated":
        if (event.payload.regenerateTitle === true) writeTitle(event.payload.threadId, undefined, TITLE_MS)
        return
      case "thread.checkpoint-revert-requested":
        return revert(event.payload.threadId, event.payload.turnCount)
      default:
    }
  }

  closeAbandonedWork(computer)
  yield* Effect.acquireRelease(
    Effect.sync(() => orchestration.onRecorded((events) => events.forEach(react))),
    (forget) => Effect.sync(forget)
  )
})
