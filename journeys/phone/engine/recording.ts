import { globSync, readFileSync } from "node:fs"
import * as path from "node:path"
import { DatabaseSync } from "node:sqlite"
import { vi } from "vitest"
import type { Phone } from "../phone.ts"
import type { Build } from "../system/buildFor.ts"

export interface HttpAnswer {
  readonly status: number
  readonly url: string
  readonly headers: ReadonlyArray<readonly [string, string]>
  /** The body in base64. */
  readonly body: string
}

/** What a phone had when its app was started, what it was answered from then on, and what its screens showed. */
export interface Recording {
  readonly begunAt: number
  readonly service: string
  readonly build: Build
  readonly secrets: ReadonlyArray<readonly [string, string]>
  readonly folder: string
  /** What lies in that folder, in base64. */
  readonly files: Readonly<Record<string, string>>
  /** The answers to each question, in their order. */
  readonly answers: Readonly<Record<string, Array<unknown>>>
  readonly screens: ReadonlyArray<{
    readonly name: string
    readonly address: string
    /** How long she was away before, in milliseconds. */
    readonly absence: number
    /** When the screen was opened, in milliseconds since the app was started. */
    readonly openedAt: number
    readonly readAt: number
    readonly reads: string
  }>
}

/** The files and secrets on the phone. Its databases are not copied: their answers are recorded. */
export const keptOn = ({ secrets, storage, updates }: Phone) => {
  const folder = path.dirname(storage.databases)
  const files = globSync("{cache,files}/**", { cwd: folder, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ name, parentPath }) => path.join(parentPath, name))
  return {
    build: updates.build,
    folder,
    secrets: [...secrets],
    files: Object.fromEntries(files.map((file) => [file, readFileSync(file, "base64")]))
  }
}

/** Writes down what the phones of this process are answered from now on, by other machines and by their databases. */
export const recordAnswers = () => {
  const answers: Record<string, Array<unknown>> = {}
  const unanswered = new Set<unknown>()
  const keep = (question: string, answer: unknown) => void (answers[question] ??= []).push(answer)

  const { fetch: ask, WebSocket: Socket } = globalThis
  vi.stubGlobal("fetch", async (address: string, init: RequestInit = {}) => {
    unanswered.add(init)
    const answer = await ask(address, init).finally(() => unanswered.delete(init))
    const { headers, status, url } = answer
    const body = Buffer.from(await answer.clone().arrayBuffer()).toString("base64")
    keep(`${init.method ?? "GET"} ${address}`, {
      status,
      url,
      headers: [...headers],
      body
    } satisfies HttpAnswer)
    return answer
  })

  /** A computer names the number of the question in its answers, and may answer one question many times. */
  class RecordedSocket extends Socket {
    readonly #asked = new Map<string, Array<unknown>>()
    constructor(...given: ConstructorParameters<typeof Socket>) {
      super(...given)
      this.addEventListener("message", ({ data }: MessageEvent<string>) => {
        const { requestId, ...answer } = JSON.parse(data)
        const said = this.#asked.get(requestId)
        said?.push(answer)
        unanswered.delete(said)
      })
    }
    override send(text: string) {
      const { _tag, id, payload, tag } = JSON.parse(text)
      if (_tag === "Request") {
        const said: Array<unknown> = []
        this.#asked.set(id, said)
        unanswered.add(said)
        keep(`${tag} ${JSON.stringify(payload)}`, said)
      }
      super.send(text)
    }
  }
  vi.stubGlobal("WebSocket", RecordedSocket)

  const { prepare } = DatabaseSync.prototype
  vi.spyOn(DatabaseSync.prototype, "prepare").mockImplementation(function (this: DatabaseSync, sql) {
    const statement = prepare.call(this, sql)
    const { all, columns } = statement
    const question = `${this.location()} ${sql}`
    return Object.assign(statement, {
      all: (...bound: Parameters<typeof all>) => {
        const rows = all.apply(statement, bound)
        // A copy, because the phone takes the rows out of their list.
        keep(`${question} ${JSON.stringify(bound)}`, [...rows])
        return rows
      },
      columns: () => {
        const named = columns.call(statement)
        keep(question, named)
        return named
      }
    })
  })

  return {
    answers,
    isWaiting: () => unanswered.size > 0,
    /** The first value with this name in any answer, such as an id. */
    heard: (name: string) => new RegExp(`"${name}":"(.+?)"`).exec(JSON.stringify(answers))?.[1]
  }
}
