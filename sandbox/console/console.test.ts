import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Scope from "effect/Scope"
import { once } from "node:events"
import { get } from "node:http"
import { afterEach, beforeEach, expect, it } from "vitest"
import { Accounts } from "../account/accounts.ts"
import { accountService } from "../account/accountService.ts"
import type { RelayDesk } from "../computers/relay/relayDesk.ts"
import { type ComputerFaults, FaultSwitches, NO_COMPUTER_FAULTS } from "../faults.ts"
import { serve } from "../http/serve.ts"
import { serviceLayer } from "../http/service.ts"
import { openStore, type Store } from "../store.ts"
import { temporaryFolder } from "../temporaryFolder.testing.ts"
import type { ConsoleComputer } from "./consoleComputer.ts"
import { consoleRoutes } from "./consoleRoutes.ts"
import { readablePath, RecentRequests } from "./recentRequests.ts"

let store: Store
let scope: Scope.Closeable
let origin: string
let label: string
let faults: FaultSwitches<ComputerFaults>

const computer = (): ConsoleComputer => ({
  environmentId: "office",
  origin: "http://127.0.0.1:1",
  relayDesk: { publicKey: "pk", deviceId: "did", code: "veskora://pair", request: null } as RelayDesk,
  state: Effect.sync(() => ({
    label,
    awake: true,
    pairingLink: "http://127.0.0.1:1/pair#token=secret",
    phones: [],
    capabilities: ["threadPinning"],
    opened: [],
    calls: []
  })),
  renewPairingLink: Effect.void,
  rename: (next) => Effect.sync(() => void (label = next)),
  setAwake: () => Effect.void,
  faults,
  buttons: { sleepwalk: { label: "梦游", press: Effect.sync(() => void (label = "梦游中")) } },
  switches: { deaf: "听不见" }
})

beforeEach(async () => {
  label = "办公室电脑"
  faults = new FaultSwitches(NO_COMPUTER_FAULTS)
  store = openStore(temporaryFolder())
  scope = Effect.runSync(Scope.make())
  const requests = new RecentRequests()
  const accounts = new Accounts(store)
  const account = accountService(accounts)
  const routes = Layer.merge(
    consoleRoutes({ accounts, services: { account }, computers: [computer()], requests }),
    serviceLayer(account, requests)
  )
  origin = await Effect.runPromise(serve(routes, { host: "127.0.0.1", port: 0 }).pipe(Scope.provide(scope)))
})

afterEach(async () => {
  await Effect.runPromise(Scope.close(scope, Exit.void))
  store.close()
})

const ask = async (method: string, route: string, body?: unknown, headers?: Record<string, string>) => {
  const response = await fetch(`${origin}/console/${route}`, {
    method,
    headers: { "content-type": "application/json", ...headers },
    body: body === undefined ? null : JSON.stringify(body)
  })
  return { status: response.status, body: response.status === 204 ? null : await response.json() }
}

it("changes a computer and its switches, and answers with what holds afterwards", async () => {
  expect(await ask("POST", "computers/office/label", { label: "会议室电脑" })).toMatchObject({
    status: 200,
    body: { label: "会议室电脑", pairingCode: expect.stringContaining("<svg") }
  })
  const calls = [{ call: "orchestration.dispatchCommand thread.pin", as: "refuse", message: "现在不行" }]
  expect(await ask("PATCH", "computers/office/faults", { calls, on: ["deaf"] })).toMatchObject({
    body: { faults: { calls, on: ["deaf"] } }
  })
  expect(await ask("POST", "computers/office/sleepwalk")).toMatchObject({ body: { label: "梦游中" } })
  expect(await ask("DELETE", "computers/office/faults")).toMatchObject({
    body: { faults: NO_COMPUTER_FAULTS }
  })
})

it.each([
  ["a switch that does not exist", "PATCH", "computers/office/faults", { on: ["blind"] }, {}, 400],
  ["a button that does not exist", "POST", "computers/office/dream", undefined, {}, 404],
  [
    "a fault of a method that does not exist",
    "PATCH",
    "computers/office/faults",
    { calls: [{ call: "server.prob", as: "silence" }] },
    {},
    400
  ],
  [
    "a computer's fault at the account service",
    "PATCH",
    "services/account/faults",
    { capabilitiesOff: [] },
    {},
    400
  ],
  ["a computer that does not exist", "POST", "computers/home/pairing-link", undefined, {}, 404],
  ["another site's page", "POST", "invites", undefined, { "sec-fetch-site": "cross-site" }, 403],
  ["a page from elsewhere in the network", "POST", "invites", undefined, { origin: "http://10.0.0.9" }, 403]
])("refuses %s", async (_, method, route, body, headers, status) => {
  expect(await ask(method, route, body, headers)).toMatchObject({
    status,
    body: { message: expect.any(String) }
  })
})

it.each([
  ["evil.example", 403],
  ["192.168.1.5", 200],
  ["[::1]", 200]
])("tells a page under the name %s its secrets or not: %i", async (name, status) => {
  // `fetch` sets this header itself.
  const request = get(`${origin}/console/state`, { headers: { host: `${name}:4310` } })
  const [response] = await once(request, "response")
  response.resume()
  expect(response.statusCode).toBe(status)
})

it("shows what was asked of a service without the secrets in its address", async () => {
  await fetch(`${origin}/auth/devices?token=secret`)
  const { body } = await ask("GET", "state")
  expect(body.requests).toMatchObject([{ service: "账号服务", request: "GET /auth/devices", outcome: "401" }])
  expect(readablePath("/assets/k3Jx9k3Jx9k3Jx9k3Jx9/合同.pdf?a=b")).toBe("/assets/…/合同.pdf")
})

it("notices what a client asks twice within half a second, unless something has changed for it", () => {
  const { repetitions } = new RecentRequests()
  const asks = (client: string, projectId: string) =>
    repetitions.note(client, "veskora.case.overview", { projectId })
  asks("phone", "loan")
  asks("tablet", "loan")
  asks("phone", "divorce")
  repetitions.forget("tablet")
  asks("tablet", "loan")
  // It may hear only now of what it has changed.
  asks("tablet", "loan")
  expect(repetitions.all).toEqual([])
  asks("phone", "loan")
  expect(repetitions.all).toMatchObject([{ call: "veskora.case.overview", input: { projectId: "loan" } }])
})
