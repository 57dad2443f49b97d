import { TrimmedNonEmptyString } from "@quarnix/contracts/schema"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Layer from "effect/Layer"
import * as Record from "effect/Record"
import * as Schema from "effect/Schema"
import * as Struct from "effect/Struct"
import { readdirSync, readFileSync } from "node:fs"
import * as path from "node:path"
import { encodeQR } from "qr"
import type { Accounts } from "../account/accounts.ts"
import { ComputerFaults, ServiceFaults } from "../faults.ts"
import { type Service, stemOf } from "../http/service.ts"
import { action, asJson, param, readBody } from "./actions.ts"
import type { ConsoleComputer } from "./consoleComputer.ts"
import type { RecentRequests } from "./recentRequests.ts"
import { relayActions, showRelay } from "./relayActions.ts"
import { faultActions, makeServerAction, showFaults } from "./serverActions.ts"

/** What the console shows, and acts upon. */
export interface ConsoleSources {
  readonly accounts: Accounts
  /** By their names in addresses. */
  readonly services: Readonly<Record<string, Service>>
  readonly computers: ReadonlyArray<ConsoleComputer>
  readonly requests: RecentRequests
}

const PAGE = path.join(import.meta.dirname, "page")

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  ".html": "text/html",
  ".css": "text/css",
  ".js": "text/javascript"
}

/** Read anew each time, so that whoever works on the page only has to reload it. */
const pageFile = (name: string) =>
  Effect.sync(() =>
    HttpServerResponse.text(readFileSync(path.join(PAGE, name), "utf8"), {
      contentType: `${CONTENT_TYPES[path.extname(name)]}; charset=utf-8`,
      headers: {
        "cache-control": "no-cache",
        "content-security-policy": "default-src 'self'; img-src data:; frame-ancestors 'none'"
      }
    })
  )

const showComputer = (computer: ConsoleComputer) =>
  Effect.gen(function* () {
    const state = yield* computer.state
    return {
      environmentId: computer.environmentId,
      origin: computer.origin,
      ...state,
      pairingCode: state.pairingLink === null ? null : encodeQR(state.pairingLink, "svg"),
      relay: yield* showRelay(computer, state),
      ...showFaults(computer)
    }
  })

const showService = (service: Service) =>
  Effect.sync(() => ({ name: service.name, calls: service.routes.map(stemOf), ...showFaults(service) }))

const accountActions = ({ accounts }: ConsoleSources) =>
  Layer.mergeAll(
    action(
      "POST",
      "/console/invites",
      Effect.sync(() => accounts.invites.create(Date.now()))
    ),
    action(
      "POST",
      "/console/accounts/:account/preferred-name",
      Effect.gen(function* () {
        const { name } = yield* readBody(Schema.Struct({ name: Schema.String }))
        accounts.setPreferredName(yield* param("account"), name)
      })
    ),
    action(
      "POST",
      "/console/accounts/:account/exchange-code",
      Effect.map(param("account"), (account) => ({ code: accounts.createExchangeCode(account) }))
    )
  )

const serviceActions = ({ services }: ConsoleSources) =>
  faultActions(
    makeServerAction("services", new Map(Object.entries(services)), showService),
    ServiceFaults.mapFields(Struct.map(Schema.optionalKey))
  )

const computerActions = ({ computers }: ConsoleSources) => {
  const byId = new Map(computers.map((computer) => [computer.environmentId, computer]))
  const computerAction = makeServerAction("computers", byId, showComputer)
  return Layer.mergeAll(
    faultActions(computerAction, ComputerFaults.mapFields(Struct.map(Schema.optionalKey))),
    relayActions(computerAction),
    computerAction("POST", "pairing-link", (computer) => computer.renewPairingLink),
    computerAction("POST", "label", (computer) =>
      Effect.flatMap(readBody(Schema.Struct({ label: TrimmedNonEmptyString })), ({ label }) =>
        computer.rename(label)
      )
    ),
    computerAction("POST", "awake", (computer) =>
      Effect.flatMap(readBody(Schema.Struct({ awake: Schema.Boolean })), ({ awake }) =>
        computer.setAwake(awake)
      )
    )
  )
}

/** What a person would otherwise have on another device, and the means to make things go wrong. */
export const consoleRoutes = (sources: ConsoleSources) => {
  const { accounts, computers, requests, services } = sources
  const state = Effect.gen(function* () {
    const now = Date.now()
    return {
      messages: accounts.smsCodes.messages(now),
      invites: accounts.invites.open(now),
      accounts: accounts.known(),
      services: yield* Effect.all(Record.map(services, showService)),
      computers: yield* Effect.forEach(computers, showComputer),
      requests: requests.all
    }
  })

  return Layer.mergeAll(
    HttpRouter.add("GET", "/console", pageFile("console.html")),
    ...readdirSync(PAGE).map((name) => HttpRouter.add("GET", `/console/${name}`, pageFile(name))),
    HttpRouter.add("GET", "/console/state", asJson(state)),
    HttpRouter.add("GET", "/console/repetitions", asJson(Effect.sync(() => requests.repetitions.all))),
    HttpRouter.add(
      "GET",
      "/console/inputs/:call",
      asJson(Effect.map(param("call"), (call) => requests.inputsOf(call)))
    ),
    HttpRouter.add(
      "GET",
      "/console/counts/:request",
      asJson(Effect.map(param("request"), (request) => requests.countOf(request)))
    ),
    accountActions(sources),
    serviceActions(sources),
    computerActions(sources)
  )
}
