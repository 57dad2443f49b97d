import { CheckpointRef, MessageId, TurnId } from "@quarnix/contracts/identifiers"
import type { VeskoraMessageMeta } from "@quarnix/contracts/orchestration/messageMeta"
import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type { OrchestrationCheckpointFile } from "@quarnix/contracts/orchestration/threadContents"
import * as Data from "effect/Data"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import { mkdirSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import { freeFile } from "../files/freeFile.ts"
import { insideFolder } from "../files/insideFolder.ts"
import { WORKBENCH } from "../orchestration/seedConversations.ts"
import { newFileDiff } from "../orchestration/turnDiffs.ts"
import { Workbench } from "../workbench/workbench.ts"
import type { Script, Step, WrittenFile } from "./script.ts"
import type { ThreadNotes } from "./threadNotes.ts"
import { type Tool, toolActivity } from "./tools.ts"

/** Where the agent leaves its drafts in a case's folder. */
const DRAFTS = "助理文稿"
/** Characters of an answer that arrive together. */
const PIECE = 8
/** Now and then the last event of an answer repeats it whole, as some agents do. */
const WHOLE_EVERY = 3
/** Long enough to read a request and to reach for its button. */
const ANEW_MS = 3000

export class AgentFailed extends Data.TaggedError("AgentFailed")<{ readonly message: string }> {}

/** Requests to the user that are open, by their ids. Whoever holds the answer completes them. */
export type OpenRequests = Map<string, Deferred.Deferred<unknown>>

type UserAnswers = Extract<
  OrchestrationEvent,
  { readonly type: "thread.user-input-response-requested" }
>["payload"]

/** One turn: what the agent does about one message of the user. */
export class TurnWork {
  readonly id = TurnId.make(randomUUID())
  readonly #computer: Computer
  readonly #notes: ThreadNotes
  readonly #requests: OpenRequests
  readonly #paceMs: number
  readonly #files: Array<OrchestrationCheckpointFile> = []
  #diff = ""
  #answers = 0
  #streaming: MessageId | null = null
  /** The tool that the agent is using at the moment. */
  #tool: { readonly tool: Tool; readonly callId: string } | null = null
  #lastAnswer: MessageId | null = null

  constructor(computer: Computer, notes: ThreadNotes, requests: OpenRequests) {
    this.#computer = computer
    this.#notes = notes
    this.#requests = requests
    this.#paceMs = computer.paceMs
  }

  run(script: Script): Effect.Effect<void, AgentFailed> {
    return Effect.gen({ self: this }, function* () {
      let next = script.next()
      while (next.done !== true) next = script.next(yield* this.#perform(next.value))
    })
  }

  /** Whatever was left open is closed, and the state of the case's folder noted. */
  finish(status: "ready" | "interrupted" | "stopped" | "error", lastError: string | null = null): void {
    const { thread, threadId } = this.#notes
    if (thread === undefined) return
    // Clients take the end of a message for the end of a turn unless they know that it was stopped.
    if (status === "stopped") this.#notes.session({ status })
    if (this.#streaming !== null) this.#message(this.#streaming, "", false)
    if (this.#tool !== null) {
      this.#notes.activity(this.id, toolActivity(this.#tool.tool, this.#tool.callId, "stopped", ""))
    }
    for (const requestId of this.#requests.keys()) this.#close(requestId)
    this.#notes.activity(this.id, {
      tone: "info",
      kind: "context-window.updated",
      summary: "上下文用量",
      payload: { usedTokens: 4_000 + this.#diff.length, maxTokens: 128_000 }
    })
    const turnCount = (thread.checkpoints.at(-1)?.checkpointTurnCount ?? 0) + 1
    this.#computer.turnDiffs.write(threadId, turnCount, this.#diff)
    this.#notes.record({
      type: "thread.turn-diff-completed",
      payload: {
        threadId,
        turnId: this.id,
        checkpointTurnCount: turnCount,
        checkpointRef: CheckpointRef.make(`${threadId}/${turnCount}`),
        status: "ready",
        files: this.#files,
        assistantMessageId: this.#lastAnswer,
        completedAt: new Date().toISOString()
      }
    })
    this.#notes.session({ status, lastError })
  }

  #perform(step: Step): Effect.Effect<unknown, AgentFailed> {
    switch (step.do) {
      case "say":
        return this.#say(step)
      case "use":
        return this.#use(step.tool, step.result)
      case "report":
        return Effect.sync(() => this.#notes.activity(this.id, step.activity)).pipe(
          Effect.andThen(this.#pause(8))
        )
      case "ask-leave":
        return this.#askLeave(step.tool.label, {
          requestKind: step.kind,
          detail: step.detail,
          options: [
            { decision: "accept", label: "允许" },
            { decision: "acceptForSession", label: "本次对话都允许" },
            { decision: "decline", label: "拒绝" }
          ],
          veskora: { kind: "tool", toolName: step.tool.name, label: step.tool.label, risk: step.risk }
        })
      case "ask-plainly":
        return this.#askLeave("需要批准", { requestKind: step.kind, detail: step.detail })
      case "ask-anew":
        return Effect.delay(
          Effect.sync(() => this.#askAnew([...this.#requests.keys()][0]!, step.detail)),
          ANEW_MS
        )
      case "ask":
        return this.#ask(step)
      case "at-once":
        return Effect.all(
          step.steps.map((each) => this.#perform(each)),
          { concurrency: "unbounded" }
        )
      case "write":
        return Effect.sync(() => this.#write(step.title, step.text))
      case "enter-date":
        return Effect.sync(() => this.#enterDate(step))
      case "propose":
        return Effect.sync(() => this.#propose(step.plan))
      case "fail":
        return Effect.fail(new AgentFailed({ message: step.message }))
    }
  }

  #pause = (times = 1) => Effect.sleep(this.#paceMs * times)

  #message(messageId: MessageId, text: string, streaming: boolean, veskora?: VeskoraMessageMeta) {
    const at = new Date().toISOString()
    this.#notes.record({
      type: "thread.message-sent",
      payload: {
        threadId: this.#notes.threadId,
        messageId,
        role: "assistant",
        text,
        turnId: this.id,
        streaming,
        createdAt: at,
        updatedAt: at,
        ...(veskora === undefined ? {} : { veskora })
      }
    })
    this.#streaming = streaming ? messageId : null
  }

  #say({ atOnce = PIECE, meta, text }: Extract<Step, { readonly do: "say" }>) {
    return Effect.gen({ self: this }, function* () {
      // Clients must not take an id apart: some agents count their messages.
      const messageId = MessageId.make(`${this.id}.${this.#answers}`)
      this.#lastAnswer = messageId
      const characters = Array.from(text)
      for (let start = 0, end = atOnce; start < characters.length; start = end, end += PIECE) {
        this.#message(messageId, characters.slice(start, end).join(""), true)
        yield* this.#pause()
      }
      const whole = ++this.#answers % WHOLE_EVERY === 0
      this.#message(messageId, whole ? text : "", false, meta)
    })
  }

  #use(tool: Tool, result: string) {
    const callId = randomUUID()
    const report = (status: "running" | "completed" | "stopped", detail: string) =>
      Effect.sync(() => {
        this.#tool = status === "running" ? { tool, callId } : null
        this.#notes.activity(this.id, toolActivity(tool, callId, status, detail))
      })
    return report("running", "").pipe(
      Effect.andThen(this.#pause(8)),
      Effect.andThen(report("completed", result))
    )
  }

  /** Waits for the user for as long as it takes. */
  #request(kind: "approval" | "user-input", summary: string, payload: Record<string, unknown>) {
    const requestId = randomUUID()
    const answer = Deferred.makeUnsafe<unknown>()
    this.#requests.set(requestId, answer)
    this.#notes.activity(this.id, {
      tone: kind === "approval" ? "approval" : "info",
      kind: `${kind}.requested`,
      summary,
      payload: { requestId, ...payload }
    })
    return Effect.map(Deferred.await(answer), (given) => {
      this.#close(requestId)
      return given
    })
  }

  #close(requestId: string) {
    const thread = this.#notes.thread
    if (thread === undefined || !this.#requests.delete(requestId)) return
    const asked = thread.activities.find(
      ({ payload }) => (payload as { requestId?: unknown } | null)?.requestId === requestId
    )
    const kind = asked?.kind === "approval.requested" ? "approval" : "user-input"
    this.#notes.activity(this.id, {
      tone: "info",
      kind: `${kind}.resolved`,
      summary: kind === "approval" ? "审批已处理" : "提问已结束",
      payload: { requestId }
    })
  }

  #askLeave(summary: string, payload: Record<string, unknown>) {
    return Effect.suspend(() => this.#request("approval", summary, payload)).pipe(
      Effect.map((decision) => typeof decision === "string" && decision.startsWith("accept"))
    )
  }

  #askAnew(requestId: string, detail: string) {
    this.#notes.activity(this.id, {
      tone: "approval",
      kind: "approval.requested",
      summary: "需要批准",
      payload: { requestId, requestKind: "command", detail }
    })
  }

  #ask({ reason, questions }: Extract<Step, { readonly do: "ask" }>) {
    return Effect.suspend(() =>
      this.#request("user-input", reason, { reason, questions, responseMode: "message" })
    ).pipe(
      Effect.map((given) => {
        const { requestId, answers, attachmentsByQuestionId = {} } = given as UserAnswers
        if (Object.keys(answers).length > 0 || Object.keys(attachmentsByQuestionId).length > 0) {
          this.#notes.activity(this.id, {
            tone: "info",
            kind: "user-input.answer-submitted",
            summary: "已回答",
            payload: {
              requestId,
              questionTextById: Object.fromEntries(questions.map(({ id, question }) => [id, question])),
              answers,
              attachmentsByQuestionId
            }
          })
        }
        return answers
      })
    )
  }

  #write(title: string, text: string): WrittenFile {
    const project =
      this.#notes.thread && this.#computer.orchestration.projects.get(this.#notes.thread.projectId)
    if (project === undefined) return { place: "", path: "" }
    const folder = insideFolder(project.workspaceRoot, DRAFTS)
    mkdirSync(folder, { recursive: true })
    const file = freeFile(folder, `${title}.md`)
    writeFileSync(file, text)
    const place = `${DRAFTS}/${path.basename(file)}`
    const additions = text.trimEnd().split("\n").length
    this.#files.push({ path: place, kind: "added", additions, deletions: 0 })
    this.#diff += newFileDiff(place, text)
    return this.#computer.speech.said({ place, path: file })
  }

  #enterDate({ date, time, title }: Extract<Step, { readonly do: "enter-date" }>) {
    const projectId = this.#notes.thread?.projectId ?? WORKBENCH
    new Workbench(this.#computer).createEvent({
      title,
      date,
      time,
      kind: "other",
      location: "",
      projectId: projectId === WORKBENCH ? null : projectId
    })
  }

  #propose(planMarkdown: string) {
    const at = new Date().toISOString()
    const proposedPlan = {
      id: randomUUID(),
      turnId: this.id,
      planMarkdown,
      implementedAt: null,
      implementationThreadId: null,
      createdAt: at,
      updatedAt: at
    }
    this.#notes.record({
      type: "thread.proposed-plan-upserted",
      payload: { threadId: this.#notes.threadId, proposedPlan }
    })
  }
}
