import { assert, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { remoteHttpClientLayer } from "../authorization/remoteHttpClient.ts"
import { ClientPresentation, SshEnvironmentGateway } from "../platform/capabilities.ts"
import { serverConfigFixture } from "../rpc/serverConfig.testing.ts"
import { ConnectionCredentialStore } from "./credentialStore.ts"
import { make } from "./onboarding.ts"
import { connectionCatalogDisplayUrl } from "./presentation.ts"
import { type ConnectionCatalogEntry, connectionRegistrationCatalogEntry } from "./registrations.ts"
import { EnvironmentRegistry } from "./registry.ts"
import { connectionByHand } from "./supervisor.testing.ts"
import { BearerConnectionCredential, BearerConnectionProfile } from "./targets.ts"

const label = "办公室电脑"
const address = "http://192.168.1.10:8080"

const { environment } = serverConfigFixture()
const ANSWERS: Readonly<Record<string, object>> = {
  "192.168.1.11:8080": environment,
  "192.168.1.12:8080": { ...environment, environmentId: "home" }
}

/** One paired computer, and a network in which some addresses answer. */
const setup = Effect.gen(function* () {
  const { environmentId, registry } = yield* connectionByHand
  const registered = yield* EnvironmentRegistry.pipe(Effect.provide(registry))
  const { entries } = registered
  const save = (entry: ConnectionCatalogEntry) =>
    SubscriptionRef.set(entries, new Map([[environmentId, entry]]))
  const { target } = SubscriptionRef.getUnsafe(entries).get(environmentId)!
  const profile = { connectionId: "bearer:office", environmentId, label, httpBaseUrl: address, wsBaseUrl: "" }
  yield* save({ target, profile: BearerConnectionProfile.make(profile) })

  const network = { whileAsked: Effect.void }
  const fetch = async (request: URL | RequestInfo) => {
    await Effect.runPromise(network.whileAsked)
    const answer = ANSWERS[new URL(String(request)).host]
    if (answer === undefined) throw new TypeError("fetch failed")
    return Response.json(answer)
  }
  const { updateBearer } = yield* make.pipe(
    Effect.provide([
      remoteHttpClientLayer(fetch),
      Layer.succeed(EnvironmentRegistry, {
        ...registered,
        register: (registration) => save(connectionRegistrationCatalogEntry(registration))
      }),
      Layer.mock(ConnectionCredentialStore, {
        get: () => Effect.succeedSome(BearerConnectionCredential.make({ token: "t" }))
      }),
      Layer.mock(SshEnvironmentGateway, {}),
      Layer.succeed(ClientPresentation, { metadata: { surface: "mobile" }, scopes: [] })
    ])
  )
  return {
    network,
    remove: SubscriptionRef.set(entries, new Map()),
    /**
     * Changes the computer's name and address. Tells what is saved afterwards, and the problem if it is not what was asked for.
     */
    change: Effect.fnUntraced(function* (name: string, httpBaseUrl: string) {
      const result = yield* Effect.result(updateBearer({ environmentId, label: name, httpBaseUrl }))
      const entry = SubscriptionRef.getUnsafe(entries).get(environmentId)
      return {
        saved: entry && `${entry.target.label} ${connectionCatalogDisplayUrl(entry)}`,
        problem: result._tag === "Failure" ? result.failure.message : ""
      }
    })
  }
})

const KEPT = `${label} ${address}`

it.effect.each([
  ["a new name needs no connection", "书房", address, `书房 ${address}/`, /^$/],
  ["the computer has moved", label, "ws://192.168.1.11:8080", `${label} http://192.168.1.11:8080/`, /^$/],
  ["nobody answers", "书房", "http://192.168.1.13:8080", KEPT, /新地址连不上电脑/],
  ["another computer answers", "书房", "http://192.168.1.12:8080", KEPT, /另一台电脑/]
] as const)("a changed address has to be the computer's own: %s", ([, name, to, saved, problem]) =>
  Effect.gen(function* () {
    const { change } = yield* setup
    const after = yield* change(name, to)
    assert.strictEqual(after.saved, saved)
    assert.match(after.problem, problem)
  })
)

it.effect("a computer that is removed while its new address is tried does not come back", () =>
  Effect.gen(function* () {
    const { change, network, remove } = yield* setup
    network.whileAsked = remove
    const { saved } = yield* change(label, "http://192.168.1.11:8080")
    assert.isUndefined(saved)
  })
)
