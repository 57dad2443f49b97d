import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import {
  activityFixture,
  messageFixture,
  snapshotFixture
} from "@quarnix/client-runtime/state/threads/thread.testing"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationDispatchCommandError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import { VeskoraAttachmentError } from "@quarnix/contracts/product/attachmentChunks"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import { RpcClientError } from "effect/rpc/RpcClientError"
import { SocketCloseError } from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { appendFileSync, readFileSync } from "node:fs"
import { officeByHand } from "../../connection/runtime/officeByHand.testing"

interface Sent {
  readonly text: string
  readonly files: ReadonlyArray<{ readonly id: string; readonly name: string }>
}

/** What has happened to the computer, and is never forgotten. */
type Happened =
  | { readonly kind: "uploaded" | "discarded"; readonly fileId: string }
  | ({ readonly kind: "message"; readonly threadId: string; readonly id: string } & Sent)
  | { readonly kind: "asked"; readonly requestId: string }
  /** `answer` is null if the question was closed at the computer. */
  | { readonly kind: "answered"; readonly requestId: string; readonly answer: Sent | null }

export const CASE = "case"
/** The conversation in which the agent asks one question after another. */
export const ASKING = "asking"
export const OTHER = "other"

const uploads = {
  version: 1,
  chunkBytes: 1024,
  maxUploadBytes: 1024,
  maxAttachmentsPerMessage: 8,
  acceptedExtensions: [".pdf", ".png"]
} as const

const typeOf = (name: string) =>
  name.endsWith(".png")
    ? ({ type: "image", mimeType: "image/png" } as const)
    : ({ type: "file", mimeType: "application/pdf" } as const)

const lost = Effect.fail(new RpcClientError({ reason: new SocketCloseError({ code: 1006 }) }))
const refused = (message: string) => Effect.fail(new OrchestrationDispatchCommandError({ message }))
const by = (probability: number) => Math.random() < probability

/** A computer in the phone's own process, which goes on where it was when another process begins with the same file. */
export const officeWithMemory = (file: string) => {
  const office = officeByHand()
  appendFileSync(file, "")
  const happened: Array<Happened> = readFileSync(file, "utf8")
    .split("\n")
    .filter((line) => line !== "")
    .map((line) => JSON.parse(line))
  const sequence = Effect.runSync(SubscriptionRef.make(happened.length))
  const note = (...news: ReadonlyArray<Happened>) => {
    for (const each of news) {
      appendFileSync(file, `${JSON.stringify(each)}\n`)
      happened.push(each)
    }
    Effect.runSync(SubscriptionRef.set(sequence, happened.length))
  }
  const all = <Kind extends Happened["kind"]>(kind: Kind) =>
    happened.filter((each): each is Extract<Happened, { readonly kind: Kind }> => each.kind === kind)

  const held = () => {
    const ids = new Set<string>()
    for (const each of happened) {
      if (each.kind === "uploaded") ids.add(each.fileId)
      if (each.kind === "discarded") ids.delete(each.fileId)
    }
    return ids
  }
  const openRequest = () => {
    const last = happened.findLast(({ kind }) => kind === "asked" || kind === "answered")
    return last?.kind === "asked" ? last.requestId : null
  }
  const ask = () => note({ kind: "asked", requestId: `question-${happened.length}` })
  if (openRequest() === null) ask()

  const shell = () => {
    const begun = all("message").map(({ threadId }) => threadId)
    const threads = [...new Set([ASKING, OTHER, ...begun])].map((id) => `${id}@${CASE}`)
    const snapshot = shellSnapshotFixture({ sequence: happened.length, projects: [CASE], threads })
    return {
      ...snapshot,
      threads: snapshot.threads.map((each) => ({ ...each, hasPendingUserInput: each.id === ASKING }))
    }
  }
  const sentFiles = ({ files }: Sent) =>
    files.map((each) => ({ ...each, ...typeOf(each.name), sizeBytes: 1 }))
  const activities = () =>
    happened.slice(-300).flatMap((each) => {
      if (each.kind !== "asked" && each.kind !== "answered") return []
      const { requestId } = each
      const activity = (kind: string, payload: object) =>
        activityFixture(`${requestId}-${kind}`, {
          kind: `user-input.${kind}`,
          payload: { requestId, ...payload }
        })
      if (each.kind === "asked") {
        const questions = [{ id: "q", header: "", question: "?", options: [] }]
        return [activity("requested", { questions, responseMode: "message" })]
      }
      const closed = activity("resolved", {})
      if (each.answer === null) return [closed]
      const attachmentsByQuestionId = { q: sentFiles(each.answer) }
      return [
        closed,
        activity("answer-submitted", { answers: { q: each.answer.text }, attachmentsByQuestionId })
      ]
    })
  const thread = (id: string, turnLimit = Infinity) => {
    const messages = all("message").filter(({ threadId }) => threadId === id)
    const shown = messages.slice(-turnLimit)
    return snapshotFixture(happened.length, {
      page: {
        beforeCursor: null,
        hasMore: shown.length < messages.length,
        snapshotSequence: happened.length
      },
      thread: {
        id,
        messages: shown.map((each) =>
          messageFixture(each.id, { role: "user", text: each.text, attachments: sentFiles(each) })
        ),
        activities: id === ASKING ? activities() : []
      }
    })
  }

  let isBadDay = false
  const loseConnection = () => {
    office.lose()
    setTimeout(connect, Math.random() * 200)
  }
  /** On a bad day answers come late, or the connection is lost before or after the work. */
  const answer = <A, E>(work: () => Effect.Effect<A, E>) =>
    Effect.gen(function* () {
      if (isBadDay && by(0.02)) {
        loseConnection()
        return yield* lost
      }
      const result = yield* work()
      if (isBadDay) yield* Effect.sleep(Math.random() * 50)
      if (isBadDay && by(0.05)) {
        loseConnection()
        return yield* lost
      }
      return result
    })

  const take = (command: any) => {
    const { attachments = [], messageId, text } = command.message ?? {}
    const { answers, attachmentsByQuestionId = {}, requestId, threadId, type } = command
    const files = (type === "thread.turn.start" ? attachments : (attachmentsByQuestionId.q ?? [])).map(
      ({ id, name }: Sent["files"][number]) => ({ id, name })
    )
    const there = held()
    if (!files.every(({ id }: Sent["files"][number]) => there.has(id))) return refused("附件不存在")
    if (type === "thread.turn.start") {
      if (isBadDay && by(0.1)) return refused("现在不行")
      note({ kind: "message", threadId, id: messageId, text, files })
    } else if (type === "thread.user-input.respond") {
      if (openRequest() !== requestId) return refused("这个提问已经结束。")
      note({ kind: "answered", requestId, answer: { text: answers.q, files } })
      ask()
    } else throw new Error(`The computer does not know ${type}`)
    return Effect.succeed({ sequence: happened.length })
  }

  const names = new Map<string, string>()
  const client = {
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
      Stream.map(SubscriptionRef.changes(sequence), () => ({ kind: "snapshot", snapshot: shell() })),
    [ORCHESTRATION_WS_METHODS.subscribeThread]: (wanted: { threadId: string; turnLimit?: number }) =>
      Stream.map(SubscriptionRef.changes(sequence), () => ({
        kind: "snapshot",
        snapshot: thread(wanted.threadId, wanted.turnLimit)
      })),
    [ORCHESTRATION_WS_METHODS.dispatchCommand]: (command: unknown) => answer(() => take(command)),
    [WS_METHODS.veskoraAttachmentsBeginUpload]: ({ name }: { readonly name: string }) =>
      answer(() => {
        const uploadId = crypto.randomUUID()
        names.set(uploadId, name)
        return Effect.succeed({ uploadId, chunkBytes: uploads.chunkBytes })
      }),
    [WS_METHODS.veskoraAttachmentsAppendChunk]: () => answer(() => Effect.succeed({ receivedBytes: 1 })),
    [WS_METHODS.veskoraAttachmentsCommitUpload]: ({ uploadId: id }: { readonly uploadId: string }) =>
      answer(() => {
        const name = names.get(id)!
        note({ kind: "uploaded", fileId: id })
        return Effect.succeed({ attachment: { id, name, ...typeOf(name), sizeBytes: 1 }, status: "ready" })
      }),
    [WS_METHODS.veskoraAttachmentsStatus]: ({ attachmentIds }: { readonly attachmentIds: Array<string> }) =>
      answer(() => {
        const there = held()
        return attachmentIds.every((id) => there.has(id))
          ? Effect.succeed({ items: attachmentIds.map((id) => ({ id, status: "ready" })) })
          : Effect.fail(new VeskoraAttachmentError({ reason: "not_found", message: "" }))
      }),
    [WS_METHODS.veskoraAttachmentsDiscard]: ({ attachmentId }: { readonly attachmentId?: string }) =>
      answer(() => {
        if (attachmentId !== undefined) note({ kind: "discarded", fileId: attachmentId })
        return Effect.succeed({})
      })
  }
  const config = serverConfigFixture({
    capabilities: { veskoraAttachmentTransfer: uploads, questionAttachments: true },
    overrides: { threadSnapshotPagination: true }
  })
  const connect = () => office.connect(config, client)

  return {
    ...office,
    connect,
    /** From now on connections are lost and messages refused. */
    beginBadDay: () => void (isBadDay = true),
    closeQuestion: () => {
      note({ kind: "answered", requestId: openRequest()!, answer: by(0.5) ? null : { text: "", files: [] } })
      ask()
    },
    isOpen: (requestId: string) => openRequest() === requestId,
    /** All that stands in its conversations. */
    sent: (): ReadonlyArray<Sent> => [
      ...all("message"),
      ...all("answered").flatMap((each) => each.answer ?? [])
    ],
    hasFile: (id: string) => held().has(id)
  }
}
