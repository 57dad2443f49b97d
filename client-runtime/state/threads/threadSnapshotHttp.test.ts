import { assert, beforeAll, it } from "@effect/vitest"
import { ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThreadDetailWindow } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Effect from "effect/Effect"
import * as FetchHttpClient from "effect/http/FetchHttpClient"
import * as Layer from "effect/Layer"
import * as Logger from "effect/Logger"
import * as Option from "effect/Option"
import { preparedConnectionFixture } from "../../connection/preparedConnection.testing.ts"
import { snapshotFixture } from "./thread.testing.ts"
import { ThreadSnapshotLoader, threadSnapshotLoaderLayer } from "./threadSnapshotHttp.ts"

const unknownThread = {
  _tag: "EnvironmentResourceNotFoundError",
  code: "not_found",
  reason: "thread_not_found",
  traceId: "t"
}

// Loaded with the first request otherwise, which on a busy machine takes so long that the test clock warns of it.
beforeAll(() => import("../../authorization/environmentHttpClient.ts"))

it.effect("a thread is asked for as far as it is wanted, and may be unknown without a warning", () => {
  const asked: Array<string> = []
  const warnings: Array<unknown> = []
  const fetch = async (url: URL) => {
    asked.push(`${url.pathname}${url.search}`)
    return url.pathname.endsWith("/t1")
      ? Response.json(snapshotFixture(10))
      : Response.json(unknownThread, { status: 404 })
  }
  const services = threadSnapshotLoaderLayer.pipe(
    Layer.provide(FetchHttpClient.layer),
    Layer.provide(Layer.succeed(FetchHttpClient.Fetch, fetch as unknown as typeof globalThis.fetch)),
    Layer.merge(
      Logger.layer([
        Logger.make(({ logLevel, message }) => {
          if (logLevel === "Warn") warnings.push(message)
        })
      ])
    )
  )
  return Effect.gen(function* () {
    const loader = yield* ThreadSnapshotLoader
    const load = (id: string, window?: OrchestrationThreadDetailWindow) =>
      Effect.map(
        loader.load(preparedConnectionFixture(), ThreadId.make(id), window),
        Option.map(({ snapshotSequence }) => snapshotSequence)
      )
    assert.deepStrictEqual(yield* load("t1"), Option.some(10))
    yield* load("t1", { turnLimit: 10 })
    yield* load("t1", { turnLimit: 20, beforeCursor: "c&d" })
    assert.deepStrictEqual(yield* load("a/b"), Option.none())
    const path = "/api/orchestration/threads"
    assert.deepStrictEqual(asked, [
      `${path}/t1`,
      `${path}/t1?turnLimit=10`,
      `${path}/t1?turnLimit=20&beforeCursor=c%26d`,
      `${path}/a%2Fb`
    ])
    assert.deepStrictEqual(warnings, [])
  }).pipe(Effect.provide(services))
})
