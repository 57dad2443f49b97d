import {
  BEARER_PROTOCOL_PREFIX,
  RELAY_ENDED,
  RELAY_PATH,
  type RelaySocketMessage
} from "@quarnix/contracts/relay/relaySocket"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Queue from "effect/Queue"
import * as Semaphore from "effect/Semaphore"
import * as Socket from "effect/socket/Socket"
import { randomBytes } from "node:crypto"
import { AccountRefusal } from "../account/accountRefusal.ts"
import type { Accounts } from "../account/accounts.ts"
import type { RelayDesk } from "../computers/relay/relayDesk.ts"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import { bearerToken } from "../http/bearerToken.ts"
import type { Service } from "../http/service.ts"
import { type Ending, type Frame, NOT_ONLINE, type PhoneLink } from "./phoneLink.ts"

const HELLO_TIMEOUT = "10 seconds"

const BAD_NETWORK = "bad-network"
/** As in a lift, or in a court's basement. */
const BAD_BYTES_PER_MS = 20

const LEAVES_OUT = "leaves-out-frames"
const LISTS_ANOTHER_KEY = "lists-another-key"

/** Phones say it in a header, browsers in the list of protocols. */
const tokenOf = ({ headers }: HttpServerRequest.HttpServerRequest): string => {
  const protocols = headers["sec-websocket-protocol"]?.split(/\s*,\s*/) ?? []
  const named = protocols.find((protocol) => protocol.startsWith(BEARER_PROTOCOL_PREFIX))
  return named?.slice(BEARER_PROTOCOL_PREFIX.length) ?? bearerToken(headers)
}

/** Whose token this is, or the reason why it is nobody's. */
const accountOf = (
  accounts: Accounts,
  token: string
): { readonly id: string } | { readonly refusal: string } => {
  try {
    return { id: accounts.signedIn(token).id }
  } catch (error) {
    if (error instanceof AccountRefusal) return { refusal: error.code }
    throw error
  }
}

const say = (message: RelaySocketMessage) => JSON.stringify(message)

const read = (frame: Frame): Partial<Record<string, unknown>> => {
  try {
    return Object(JSON.parse(String(frame)))
  } catch {
    return {}
  }
}

/** Leads phones to the computers of their account, and reads nothing of what they say to each other. */
export const relayService = (accounts: Accounts, desks: ReadonlyArray<RelayDesk>): Service => {
  const faults = new FaultSwitches(NO_SERVICE_FAULTS)
  const deskOf = (accountId: string, deviceId: unknown) =>
    desks.find((desk) => desk.isOnline && desk.accountId === accountId && desk.deviceId === deviceId)

  let carried = 0
  /**
   * Whether the relay leaves out this frame: while the switch is on, every tenth that a computer has sealed for a phone.
   */
  const isLeftOut = (frame: Frame | Socket.CloseEvent): boolean =>
    faults.isOn(LEAVES_OUT) && frame instanceof Uint8Array && ++carried % 10 === 0

  const converse = Effect.fnUntraced(function* (token: string, phone: PhoneLink): Effect.fn.Return<Ending> {
    const account = accountOf(accounts, token)
    if ("refusal" in account) return { code: RELAY_ENDED, reason: account.refusal }
    const hello = yield* Effect.timeoutOption(phone.take, HELLO_TIMEOUT)
    if (hello._tag === "None") return { code: RELAY_ENDED, reason: "hello_timeout" }
    const desk = deskOf(account.id, read(hello.value)["device_id"])
    return desk === undefined ? NOT_ONLINE : yield* desk.answer(phone)
  })

  const mobile = Effect.gen(function* () {
    const request = yield* HttpServerRequest.HttpServerRequest
    const socket = yield* Effect.orDie(request.upgrade)
    const { pull } = yield* socket.reader
    const writer = yield* socket.writer
    const line = yield* Semaphore.make(1)
    const journeyMs = (frame: Frame | Socket.CloseEvent) =>
      faults.isOn(BAD_NETWORK) && !(frame instanceof Socket.CloseEvent) ? frame.length / BAD_BYTES_PER_MS : 0
    /** One after the other: even a pong waits until the frame before it has arrived. */
    const send = (frame: Frame | Socket.CloseEvent) =>
      Effect.suspend(() => Effect.sleep(journeyMs(frame))).pipe(
        Effect.andThen(isLeftOut(frame) ? Effect.void : Effect.ignore(writer.write(frame))),
        line.withPermit
      )
    const frames = yield* Queue.unbounded<Frame>()
    const ended = yield* Deferred.make<Ending>()
    const phone: PhoneLink = {
      take: Queue.take(frames),
      send,
      end: (ending) => Effect.asVoid(Deferred.succeed(ended, ending))
    }
    const receive = Effect.gen(function* () {
      while (true) {
        for (const frame of yield* pull) {
          yield* Effect.sleep(journeyMs(frame))
          if (typeof frame === "string" && read(frame)["type"] === "heartbeat")
            yield* send(say({ type: "pong" }))
          else yield* Queue.offer(frames, frame)
        }
      }
    })
    const ending = yield* Effect.raceAllFirst([
      Deferred.await(ended),
      converse(tokenOf(request), phone),
      // The phone is gone.
      Effect.catch(receive, () => Effect.succeed(null))
    ])
    if (ending?.isAnnounced) yield* send(say({ type: "relay_disconnect", reason: ending.reason }))
    if (ending !== null) yield* send(new Socket.CloseEvent(ending.code, ending.reason))
    return HttpServerResponse.empty()
  }).pipe(
    Effect.scoped,
    Effect.orElseSucceed(() => HttpServerResponse.empty())
  )

  const desktops = Effect.map(HttpServerRequest.HttpServerRequest, (request) => {
    const account = accountOf(accounts, tokenOf(request))
    if ("refusal" in account)
      return HttpServerResponse.jsonUnsafe({ error: account.refusal }, { status: 401 })
    const own = desks.filter((desk) => desk.isOnline && desk.accountId === account.id)
    const said = faults.isOn(LISTS_ANOTHER_KEY) && { public_key: randomBytes(32).toString("base64url") }
    return HttpServerResponse.jsonUnsafe({ desktops: own.map((desk) => ({ ...desk.listing, ...said })) })
  })

  return {
    name: "中继",
    faults,
    switches: {
      [BAD_NETWORK]: "手机的网络很差：每秒 20 KB",
      [LEAVES_OUT]: "电脑发给手机的密文，每十段漏掉一段",
      [LISTS_ANOTHER_KEY]: "电脑列表里写另一把密钥"
    },
    routes: [
      HttpRouter.route("GET", `${RELAY_PATH}/mobile`, mobile),
      HttpRouter.route("GET", `${RELAY_PATH}/desktops`, desktops)
    ]
  }
}
