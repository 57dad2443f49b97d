import { TrimmedNonEmptyString } from "@quarnix/contracts/schema"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Layer from "effect/Layer"
import * as Schema from "effect/Schema"
import * as Struct from "effect/Struct"
import { readdirSync, readFileSync } from "node:fs"
import * as path from "node:path"
import { renderSVG } from "uqr"
import type { Accounts } from "../account/accounts.ts"
import { ComputerFaults, type FaultSwitches, ServiceFaults } from "../faults.ts"
import type { ConsoleComputer } from "./consoleComputer.ts"
import type { RecentRequests } from "./recentRequests.ts"

/** What the console shows, and acts upon. */
export interface ConsoleSources {
  readonly accounts: Accounts
  readonly accountFaults: FaultSwitches<ServiceFaults>
  readonly computers: ReadonlyArray<ConsoleComputer>
  readonly requests: RecentRequests
}

const AccountFaultChange = ServiceFaults.mapFields(Struct.map(Schema.optionalKey))
const ComputerFaultChange = ComputerFaults.mapFields(Struct.map(Schema.optionalKey))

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

const refuse = (status: number, message: string) =>
  Effect.fail(HttpServerResponse.jsonUnsafe({ message }, { status }))

const readBody = <A>(schema: Schema.ConstraintDecoder<A>) =>
  HttpServerRequest.schemaBodyJson(schema, { onExcessProperty: "error" }).pipe(
    Effect.catch((error) => refuse(400, error.message))
  )

const param = (name: string) => Effect.map(HttpRouter.params, (params) => params[name] ?? "")

const asJson = <A, R>(answer: Effect.Effect<A, HttpServerResponse.HttpServerResponse, R>) =>
  answer.pipe(
    Effect.map((body) =>
      body === undefined ? HttpServerResponse.empty() : HttpServerResponse.jsonUnsafe(body)
    ),
    Effect.catch(Effect.succeed),
    Effect.map(HttpServerResponse.setHeader("cache-control", "no-store"))
  )

/** Something to do, for the console's own page and for programs, but not for other pages in the browser. */
const action = <A, R>(
  method: "POST" | "PATCH" | "DELETE",
  address: `/${string}`,
  act: Effect.Effect<A, HttpServerResponse.HttpServerResponse, R>
) =>
  HttpRouter.add(
    method,
    address,
    asJson(
      Effect.gen(function* () {
        const { headers } = yield* HttpServerRequest.HttpServerRequest
        const from = headers["sec-fetch-site"] ?? "none"
        if (from !== "same-origin" && from !== "none")
          return yield* refuse(403, "Use the console's own page.")
        return yield* act
      })
    )
  )

const show = (computer: ConsoleComputer) =>
  Effect.map(computer.state, (state) => ({
    environmentId: computer.environmentId,
    origin: computer.origin,
    ...state,
    pairingCode: state.pairingLink === null ? null : renderSVG(state.pairingLink, { border: 2 }),
    faults: computer.faults.now
  }))

const accountActions = ({ accounts, accountFaults }: ConsoleSources) =>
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
    ),
    action(
      "POST",
      "/console/account/expire-tokens",
      Effect.sync(() => accounts.expireTokens())
    ),
    action(
      "PATCH",
      "/console/account/faults",
      Effect.map(readBody(AccountFaultChange), (change) => {
        accountFaults.set(change)
        return accountFaults.now
      })
    ),
    action(
      "DELETE",
      "/console/account/faults",
      Effect.sync(() => accountFaults.reset())
    )
  )

const computerActions = ({ computers }: ConsoleSources) => {
  /** Answers with the computer as it is afterwards. */
  const computerAction = <R>(
    method: "POST" | "PATCH" | "DELETE",
    name: string,
    act: (computer: ConsoleComputer) => Effect.Effect<void, HttpServerResponse.HttpServerResponse, R>
  ) =>
    action(
      method,
      `/console/computers/:computer/${name}`,
      Effect.gen(function* () {
        const id = yield* param("computer")
        const computer = computers.find(({ environmentId }) => environmentId === id)
        if (computer === undefined) return yield* refuse(404, `There is no computer ${id}.`)
        yield* act(computer)
        return yield* show(computer)
      })
    )

  return Layer.mergeAll(
    computerAction("POST", "pairing-link", (computer) => computer.renewPairingLink),
    computerAction("POST", "drop-sockets", (computer) => computer.dropSockets),
    computerAction("POST", "expire-tokens", (computer) => computer.expireTokens),
    computerAction("POST", "undecodable-record", (computer) => computer.sendUndecodableRecord),
    computerAction("POST", "label", (computer) =>
      Effect.flatMap(readBody(Schema.Struct({ label: TrimmedNonEmptyString })), ({ label }) =>
        computer.rename(label)
      )
    ),
    computerAction("POST", "awake", (computer) =>
      Effect.flatMap(readBody(Schema.Struct({ awake: Schema.Boolean })), ({ awake }) =>
        computer.setAwake(awake)
      )
    ),
    computerAction("PATCH", "faults", ({ faults }) =>
      Effect.map(readBody(ComputerFaultChange), (change) => faults.set(change))
    ),
    computerAction("DELETE", "faults", ({ faults }) => Effect.sync(() => faults.reset()))
  )
}

/** What a person would otherwise have on another device, and the means to make things go wrong. */
export const consoleRoutes = (sources: ConsoleSources) => {
  const { accounts, accountFaults, computers, requests } = sources
  const state = Effect.gen(function* () {
    const now = Date.now()
    return {
      messages: accounts.smsCodes.messages(now),
      invites: accounts.invites.open(now),
      accounts: accounts.known(),
      accountFaults: accountFaults.now,
      computers: yield* Effect.forEach(computers, show),
      requests: requests.all
    }
  })

  return Layer.mergeAll(
    HttpRouter.add("GET", "/console", pageFile("console.html")),
    ...readdirSync(PAGE).map((name) => HttpRouter.add("GET", `/console/${name}`, pageFile(name))),
    HttpRouter.add("GET", "/console/state", asJson(state)),
    accountActions(sources),
    computerActions(sources)
  )
}
