import {
  MAILBOX_PATHS,
  MailboxEnvelope,
  MAX_ENVELOPES_PER_FETCH,
  MAX_ENVELOPES_PER_POST,
  MAX_SYNC_RECORDS_PER_PAGE
} from "@quarnix/contracts/account/mailbox"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Schema from "effect/Schema"
import { AccountRefusal } from "../account/accountRefusal.ts"
import type { Accounts } from "../account/accounts.ts"
import type { RelayDesk } from "../computers/relay/relayDesk.ts"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import type { Service } from "../http/service.ts"
import type { Store } from "../store.ts"
import { Mailbox } from "./mailbox.ts"

const FULL = "mailbox-full"

const Posted = Schema.Struct({
  envelopes: Schema.Array(MailboxEnvelope).check(Schema.isMaxLength(MAX_ENVELOPES_PER_POST))
})
const Acked = Schema.Struct({ to: Schema.String, ids: Schema.Array(Schema.String) })

interface Asked {
  readonly account: string
  /** Whether a mailbox belongs to the same account. */
  readonly owns: (address: string) => boolean
  readonly query: URLSearchParams
  readonly body: unknown
}

/** Keeps what phones and computers of one account seal for each other. */
export const mailboxService = (
  store: Store,
  accounts: Accounts,
  desks: ReadonlyArray<RelayDesk>
): Service => {
  const mailbox = new Mailbox(store)
  const faults = new FaultSwitches(NO_SERVICE_FAULTS)

  const ownerOf = (token: string) => {
    const { id: account } = accounts.signedIn(token)
    const own = new Set([
      ...accounts.devices(token).devices.map(({ id }) => id),
      ...desks
        .filter(({ accountId }) => accountId === account)
        .flatMap(({ deviceId }) => [deviceId, `cmd:${deviceId}`])
    ])
    return { account, owns: (address: string) => own.has(address) }
  }

  const route = (method: "GET" | "POST", path: `/${string}`, answer: (asked: Asked) => unknown) =>
    HttpRouter.route(
      method,
      path,
      Effect.gen(function* () {
        const request = yield* HttpServerRequest.HttpServerRequest
        const token = /^Bearer (.+)$/i.exec(request.headers["authorization"] ?? "")?.[1] ?? ""
        const body = method === "POST" ? yield* Effect.orElseSucceed(request.json, () => null) : null
        const { searchParams: query } = new URL(request.url, "http://account")
        try {
          return HttpServerResponse.jsonUnsafe(answer({ ...ownerOf(token), query, body }))
        } catch (error) {
          const refusal =
            error instanceof AccountRefusal ? error : new AccountRefusal({ code: "request_invalid" })
          return HttpServerResponse.jsonUnsafe(refusal.body, { status: refusal.status })
        }
      })
    )

  const post = ({ account, body, owns }: Asked) => {
    const { envelopes } = Schema.decodeUnknownSync(Posted)(body)
    const answers = envelopes.map((envelope) => ({
      id: envelope.id,
      reason: faults.isOn(FULL) ? "mailbox_full" : mailbox.post(account, envelope, owns(envelope.to))
    }))
    return {
      accepted: answers.filter(({ reason }) => reason === null).map(({ id }) => id),
      rejected: answers.filter(({ reason }) => reason !== null)
    }
  }

  const limited = (query: URLSearchParams, most: number) =>
    Math.min(Math.max(Number(query.get("limit")) || most, 1), most)

  return {
    name: "信箱",
    faults,
    switches: { [FULL]: "信箱已满" },
    routes: [
      route("POST", MAILBOX_PATHS.envelopes, post),
      route("GET", MAILBOX_PATHS.envelopes, ({ account, owns, query }) => {
        const address = query.get("to") ?? ""
        if (!owns(address)) throw new AccountRefusal({ code: "request_invalid" })
        return { envelopes: mailbox.fetch(account, address, limited(query, MAX_ENVELOPES_PER_FETCH)) }
      }),
      route("POST", MAILBOX_PATHS.ack, ({ account, body, owns }) => {
        const { ids, to } = Schema.decodeUnknownSync(Acked)(body)
        if (!owns(to)) throw new AccountRefusal({ code: "request_invalid" })
        return { deleted: mailbox.ack(account, to, ids) }
      }),
      route("GET", MAILBOX_PATHS.receipts, ({ account, query }) => ({
        receipts: mailbox.receipts(account, (query.get("ids") ?? "").split(","))
      })),
      route("GET", MAILBOX_PATHS.records, ({ account, query }) =>
        mailbox.records(
          account,
          Number(query.get("sinceSeq")) || 0,
          limited(query, MAX_SYNC_RECORDS_PER_PAGE)
        )
      )
    ]
  }
}
