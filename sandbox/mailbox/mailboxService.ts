import {
  MAILBOX_PATHS,
  MailboxEnvelope,
  MAX_ENVELOPES_PER_FETCH,
  MAX_ENVELOPES_PER_POST,
  MAX_SYNC_RECORDS_PER_PAGE
} from "@quarnix/contracts/account/mailbox"
import * as Schema from "effect/Schema"
import { AccountRefusal } from "../account/accountRefusal.ts"
import type { Accounts } from "../account/accounts.ts"
import { signedInRoutes, type SignedInRequest } from "../account/signedInRoutes.ts"
import type { RelayDesk } from "../computers/relay/relayDesk.ts"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import type { Service } from "../http/service.ts"
import type { Store } from "../store.ts"
import { Mailbox } from "./mailbox.ts"

const FULL = "mailbox-full"
const FALSE_DATES = "false-dates"
const LETTERS_EXPIRE = "letters-expire"
const A_YEAR_MS = 365 * 24 * 60 * 60_000

const Posted = Schema.Struct({
  envelopes: Schema.Array(MailboxEnvelope).check(Schema.isMaxLength(MAX_ENVELOPES_PER_POST))
})
const Acked = Schema.Struct({ to: Schema.String, ids: Schema.Array(Schema.String) })

/** Keeps what phones and computers of one account seal for each other. */
export const mailboxService = (
  store: Store,
  accounts: Accounts,
  desks: ReadonlyArray<RelayDesk>
): Service => {
  const mailbox = new Mailbox(store)
  const faults = new FaultSwitches(NO_SERVICE_FAULTS)

  /** Whether a mailbox is one of the account's own: a device's, or a computer's. */
  const owns = ({ token, user }: SignedInRequest, address: string) =>
    accounts.devices(token).devices.some(({ id }) => id === address) ||
    desks.some(
      ({ accountId, deviceId }) =>
        accountId === user.id && (address === deviceId || address === `cmd:${deviceId}`)
    )

  const refuseForeign = (asked: SignedInRequest, address: string) => {
    if (!owns(asked, address)) throw new AccountRefusal({ code: "request_invalid" })
  }

  const route = signedInRoutes(accounts)

  const post = (asked: SignedInRequest) => {
    const answers = asked.read(Posted).envelopes.map((envelope) => ({
      id: envelope.id,
      reason: faults.isOn(FULL)
        ? "mailbox_full"
        : mailbox.post(asked.user.id, envelope, owns(asked, envelope.to))
    }))
    return {
      accepted: answers.filter(({ reason }) => reason === null).map(({ id }) => id),
      rejected: answers.filter(({ reason }) => reason !== null)
    }
  }

  /** What the mailbox says of records, true or not. */
  const told = (page: ReturnType<Mailbox["records"]>) => {
    if (!faults.isOn(FALSE_DATES)) return page
    const updatedAt = new Date(Date.now() - A_YEAR_MS).toISOString()
    return { ...page, records: page.records.map((record) => ({ ...record, updatedAt })) }
  }

  const limited = (query: URLSearchParams, most: number) =>
    Math.min(Math.max(Number(query.get("limit")) || most, 1), most)

  return {
    name: "信箱",
    faults,
    switches: {
      [FULL]: "信箱已满",
      [FALSE_DATES]: "把电脑发布的内容说成一年前的",
      [LETTERS_EXPIRE]: "没被取走的信，一问就过期"
    },
    routes: [
      route("POST", MAILBOX_PATHS.envelopes, post),
      route("GET", MAILBOX_PATHS.envelopes, (asked) => {
        const { query, user } = asked
        const address = query.get("to") ?? ""
        refuseForeign(asked, address)
        return { envelopes: mailbox.fetch(user.id, address, limited(query, MAX_ENVELOPES_PER_FETCH)) }
      }),
      route("POST", MAILBOX_PATHS.ack, (asked) => {
        const { ids, to } = asked.read(Acked)
        refuseForeign(asked, to)
        return { deleted: mailbox.ack(asked.user.id, to, ids) }
      }),
      route("GET", MAILBOX_PATHS.receipts, ({ query, user }) => {
        const ids = (query.get("ids") ?? "").split(",")
        if (faults.isOn(LETTERS_EXPIRE)) mailbox.expire(user.id, ids)
        return { receipts: mailbox.receipts(user.id, ids) }
      }),
      route("GET", MAILBOX_PATHS.records, ({ query, user }) =>
        told(
          mailbox.records(
            user.id,
            Number(query.get("sinceSeq")) || 0,
            limited(query, MAX_SYNC_RECORDS_PER_PAGE)
          )
        )
      )
    ]
  }
}
