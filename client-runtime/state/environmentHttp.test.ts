import { assert, describe, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import * as Fiber from "effect/Fiber"
import * as FetchHttpClient from "effect/http/FetchHttpClient"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as TestClock from "effect/testing/TestClock"
import { preparedConnectionFixture } from "../connection/preparedConnection.testing.ts"
import type { PreparedConnection } from "../connection/preparedConnection.ts"
import {
  type EnvironmentHttpAuthority,
  executeAuthenticatedEnvironmentHttpRequest
} from "./environmentHttp.ts"
import { ShellSnapshotLoader, shellSnapshotLoaderLayer } from "./shell/shellSnapshotHttp.ts"

const snapshot = { snapshotSequence: 40, projects: [], threads: [], updatedAt: "2026-01-01T00:00:00.000Z" }
const rejected = {
  _tag: "EnvironmentAuthInvalidError",
  code: "auth_invalid",
  reason: "invalid_credential",
  traceId: "t"
}

type Answer = { readonly status: number; readonly body: unknown } | "silence"

/** A computer that gives these answers in turn, the last one again and again. */
const computer = (...answers: ReadonlyArray<Answer>) => {
  const seen: Array<string> = []
  const fetch = async (url: RequestInfo | URL, init: RequestInit = {}) => {
    const headers = new Headers(init.headers)
    seen.push(
      [String(url), headers.get("authorization"), headers.get("dpop"), init.credentials]
        .filter(Boolean)
        .join(" ")
    )
    const answer = answers[Math.min(seen.length, answers.length) - 1]!
    if (answer === "silence") return new Promise<Response>(() => {})
    return Response.json(answer.body, { status: answer.status })
  }
  const http = FetchHttpClient.layer.pipe(
    Layer.provide(Layer.succeed(FetchHttpClient.Fetch, fetch as typeof globalThis.fetch))
  )
  return { seen, http }
}

const load = (prepared: PreparedConnection, http: ReturnType<typeof computer>["http"]) =>
  Effect.flatMap(ShellSnapshotLoader, (loader) => loader.load(prepared)).pipe(
    Effect.map(Option.map(({ snapshotSequence }) => snapshotSequence)),
    Effect.provide(Layer.provide(shellSnapshotLoaderLayer, http))
  )

describe("the list of a computer over HTTP", () => {
  it.effect("comes from the root of its origin, with the connection's credential", () =>
    Effect.gen(function* () {
      const { http, seen } = computer({ status: 200, body: snapshot })
      const httpBaseUrl = "http://office.test/path?x=1#y"
      const sequence = yield* load(preparedConnectionFixture({ httpBaseUrl }), http)
      assert.deepStrictEqual(sequence, Option.some(40))
      yield* load(preparedConnectionFixture({ httpBaseUrl, httpAuthorization: null }), http)
      assert.deepStrictEqual(seen, [
        "http://office.test/api/orchestration/shell Bearer b-1",
        "http://office.test/api/orchestration/shell include"
      ])
    })
  )

  it.effect("is left to the socket where the relay carries it", () =>
    Effect.gen(function* () {
      const { http, seen } = computer({ status: 200, body: snapshot })
      const through = (relay: string) =>
        load(
          preparedConnectionFixture({ socketUrl: `wss://relay.test/ws?relay=${relay}&environmentId=office` }),
          http
        )
      assert.isTrue(Option.isNone(yield* through("1")))
      assert.strictEqual(seen.length, 0)
      assert.isTrue(Option.isSome(yield* through("0")))
    })
  )

  it.effect("is left to the socket where the computer refuses, or says nothing in time", () =>
    Effect.gen(function* () {
      const refusing = computer({ status: 401, body: rejected })
      assert.isTrue(Option.isNone(yield* load(preparedConnectionFixture(), refusing.http)))
      assert.strictEqual(refusing.seen.length, 1)

      const silent = yield* load(preparedConnectionFixture(), computer("silence").http).pipe(
        Effect.forkChild({ startImmediately: true })
      )
      yield* TestClock.adjust(6_000)
      assert.isTrue(Option.isNone(yield* Fiber.join(silent)))
    })
  )
})

describe("a DPoP token that the computer refuses", () => {
  const prepared = preparedConnectionFixture({
    httpAuthorization: { _tag: "Dpop", accessToken: "old", expiresAtEpochMs: 0 }
  })
  const authority = (): EnvironmentHttpAuthority => ({
    signer: { createProof: ({ accessToken }) => Effect.succeed(`proof-${accessToken}`) },
    remoteAuthorization: {
      authorizeBearer: () => Effect.die("unexpected"),
      authorizeDpop: () => Effect.die("unexpected"),
      authorizeDpopHttp: ({ rejectedAccessToken }) =>
        Effect.succeed({
          environmentId: prepared.environmentId,
          label: prepared.label,
          httpBaseUrl: rejectedAccessToken === undefined ? "http://first.test" : "http://second.test",
          httpAuthorization: {
            _tag: "Dpop",
            accessToken: rejectedAccessToken === undefined ? "a" : `after-${rejectedAccessToken}`,
            expiresAtEpochMs: 0
          }
        })
    }
  })
  const session = (answered: ReturnType<typeof computer>) =>
    executeAuthenticatedEnvironmentHttpRequest({
      ...authority(),
      prepared,
      method: "GET",
      url: (base) => `${base}/api/orchestration/shell`,
      request: ({ client, headers }) => client.orchestration.shellSnapshot({ headers }),
      isUnauthorizedResponse: ({ snapshotSequence }) => snapshotSequence === 0
    }).pipe(Effect.provide(answered.http))

  it.effect.each([
    ["by its status", { status: 401, body: rejected }],
    ["by its answer", { status: 200, body: { ...snapshot, snapshotSequence: 0 } }]
  ] as const)("%s is renewed once", ([, refusal]) =>
    Effect.gen(function* () {
      const recovering = computer(refusal, { status: 200, body: snapshot })
      assert.strictEqual((yield* session(recovering)).snapshotSequence, 40)
      assert.deepStrictEqual(recovering.seen, [
        "http://first.test/api/orchestration/shell DPoP a proof-a",
        "http://second.test/api/orchestration/shell DPoP after-a proof-after-a"
      ])
      const stubborn = computer(refusal)
      yield* Effect.flip(session(stubborn))
      assert.strictEqual(stubborn.seen.length, 2)
    })
  )
})
