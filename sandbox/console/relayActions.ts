import { RELAY_PATH } from "@quarnix/contracts/relay/relaySocket"
import * as Effect from "effect/Effect"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as Layer from "effect/Layer"
import * as Schema from "effect/Schema"
import { encodeQR } from "qr"
import { announced } from "../relay/phoneLink.ts"
import { readBody, refuse } from "./actions.ts"
import type { ConsoleComputer, ConsoleComputerState } from "./consoleComputer.ts"
import type { makeServerAction } from "./serverActions.ts"

const drawn = (text: string) => ({ text, picture: encodeQR(text, "svg") })

/** The computer's own link, with how it is reached from elsewhere. */
const withRelay = (link: string, { relayDesk }: ConsoleComputer, host: string) => {
  const url = new URL(link)
  url.searchParams.set("pk", relayDesk.publicKey)
  url.searchParams.set("relay", `ws://${host}${RELAY_PATH}`)
  url.searchParams.set("did", relayDesk.deviceId)
  return url.toString()
}

/** Two ways to pair that need no common network later, and the phone that waits to be let in. */
export const showRelay = (computer: ConsoleComputer, { pairingLink }: ConsoleComputerState) =>
  Effect.map(HttpServerRequest.HttpServerRequest, ({ headers }) => {
    const { code, request } = computer.relayDesk
    return {
      link: pairingLink === null ? null : drawn(withRelay(pairingLink, computer, headers["host"] ?? "")),
      code: drawn(code),
      request: request && { phone: request.phone, digits: request.digits, until: request.until }
    }
  })

const Answer = Schema.Struct({ allow: Schema.Boolean })

/** A notice is told to the phone before it is let go; a code closes its socket without a word. */
const End = Schema.Union([
  Schema.Struct({ notice: Schema.NonEmptyString }),
  Schema.Struct({
    code: Schema.Int.check(Schema.isBetween({ minimum: 3000, maximum: 4999 })),
    reason: Schema.String
  })
])

export const relayActions = (
  computerAction: ReturnType<
    typeof makeServerAction<ConsoleComputer, unknown, HttpServerRequest.HttpServerRequest>
  >
) =>
  Layer.mergeAll(
    computerAction("POST", "relay/code", ({ relayDesk }) => Effect.sync(() => relayDesk.renewCode())),
    computerAction("POST", "relay/request", ({ relayDesk }) =>
      Effect.gen(function* () {
        const { allow } = yield* readBody(Answer)
        if (relayDesk.request === null) return yield* refuse(409, "No phone is waiting.")
        yield* relayDesk.request.decide(allow ? "allowed" : "rejected")
      })
    ),
    computerAction("POST", "relay/end", ({ relayDesk }) =>
      Effect.flatMap(readBody(End), (end) => relayDesk.end("notice" in end ? announced(end.notice) : end))
    )
  )
