import {
  EnvironmentAuthInvalidError,
  EnvironmentInternalError
} from "@quarnix/contracts/environment/environmentHttpErrors"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as Layer from "effect/Layer"
import * as Record from "effect/Record"
import * as Schema from "effect/Schema"
import type { RecentRequests } from "../console/recentRequests.ts"
import { appFacing, type Refusal } from "../http/appFacing.ts"
import { serve } from "../http/serve.ts"
import type { Store } from "../store.ts"
import type { Computer } from "./computer.ts"
import { COMPUTER_FEATURES } from "./computerFeatures.ts"
import type { ComputerKind } from "./computerKind.ts"
import { consoleComputer } from "./consoleView.ts"
import { httpRoutes } from "./httpRoutes.ts"
import { openComputer } from "./openComputer.ts"
import { seedPast } from "./practice/seedPast.ts"
import { socketRoute } from "./socket/socketRoute.ts"

export interface ComputerPlace {
  readonly store: Store
  /** The computers keep their files in a folder of their own in here. */
  readonly data: string
  /** The network address to listen on. */
  readonly host: string
  readonly requests: RecentRequests
  /** Between two pieces of an answer. Tests do not wait as long as people like to. */
  readonly paceMs?: number | undefined
}

/** The signed address of a file is one long segment: it contains all that it grants. */
const LONGEST_SEGMENT = 4096

const Port = Schema.Int

/** Where clients found the computer last, if that is still free: they know it by this address. */
const serveWhereKnown = Effect.fnUntraced(function* <E, R>(
  computer: Computer,
  host: string,
  routes: Layer.Layer<never, E, R>
) {
  const port = computer.documents.readOr("port", Port, () => 0)
  const origin = yield* serve(routes, { host, port }).pipe(
    Effect.catchTag("ServeError", (error) =>
      port === 0 ? Effect.fail(error) : serve(routes, { host, port: 0 })
    )
  )
  computer.documents.write("port", Port, Number(new URL(origin).port))
  return origin
})

/** In place of the account service's answers, those that clients of a computer understand. */
const refusalBody = ({ code }: Refusal) => {
  const traceId = "on-purpose"
  if (code === "token_invalid") {
    return Schema.encodeSync(EnvironmentAuthInvalidError)(
      new EnvironmentAuthInvalidError({ reason: "invalid_credential", traceId })
    )
  }
  return code === "user_blocked" || code === "rate_limited"
    ? { error: { code } }
    : Schema.encodeSync(EnvironmentInternalError)(
        new EnvironmentInternalError({ reason: "internal_error", traceId })
      )
}

/** A computer that sleeps does not say so. What was sent to it arrives once it wakes: networks try again. */
const asleep = (computer: Computer) =>
  HttpRouter.middleware(
    (answer) =>
      Effect.gen(function* () {
        while (!computer.awake) yield* Effect.interruptible(Effect.sleep("50 millis"))
        return yield* answer
      }),
    { global: true }
  )

const startComputer = Effect.fnUntraced(function* (
  kind: ComputerKind,
  place: ComputerPlace,
  all: Array<Computer>
) {
  const computer = openComputer(place.store, place.data, kind, place.paceMs)
  all.push(computer)
  computer.all = all
  const started = Record.map(COMPUTER_FEATURES, ({ start }) => start(computer))
  const features = Object.values(started)
  computer.whileAsleep = {
    operations: Object.assign({}, ...features.map(({ operations }) => operations)),
    published: Object.assign({}, ...features.map(({ published }) => published)),
    publishedOfCases: Object.assign({}, ...features.map(({ publishedOfCases }) => publishedOfCases))
  }
  seedPast(computer, started, kind.cases)
  for (const { work = Effect.void } of features) yield* work
  const routes = Layer.mergeAll(
    httpRoutes(computer),
    socketRoute(
      computer,
      features.flatMap(({ methods = [] }) => methods),
      place.requests
    ),
    HttpRouter.addAll(features.flatMap(({ routes: own = [] }) => own)),
    asleep(computer),
    appFacing({ name: () => computer.label, faults: computer.faults, requests: place.requests, refusalBody })
  )
  const origin = yield* serveWhereKnown(computer, place.host, routes).pipe(
    Effect.provideService(HttpRouter.RouterConfig, { maxParamLength: LONGEST_SEGMENT })
  )
  return consoleComputer(computer, features, origin)
})

/** Each at an address of its own, for as long as the scope lasts. */
export const startComputers = (kinds: ReadonlyArray<ComputerKind>, place: ComputerPlace) =>
  Effect.suspend(() => {
    const all: Array<Computer> = []
    return Effect.forEach(kinds, (kind) => startComputer(kind, place, all))
  })
