import * as Schema from "effect/Schema"
import { NonNegativeInt } from "../schema.ts"

// The account service keeps a mailbox for each device, and records for the time in which a computer sleeps. It can read
// neither: whatever is in an envelope or a record is sealed before it gets there.

export const MAILBOX_PATHS = {
  envelopes: "/v1/mailbox/envelopes",
  ack: "/v1/mailbox/ack",
  receipts: "/v1/mailbox/receipts",
  records: "/v1/mobile-sync/records"
} as const

export const MAX_ENVELOPES_PER_POST = 20
export const MAX_ENVELOPES_PER_FETCH = 100
/** How many envelope ids fit into one request for receipts, or into one acknowledgement. */
export const MAX_IDS_PER_REQUEST = 100
/** The largest envelope, after its base64url text has been decoded. */
export const MAX_ENVELOPE_BYTES = 262_144

export const MailboxEnvelope = Schema.Struct({ id: Schema.String, to: Schema.String, body: Schema.String })
export type MailboxEnvelope = typeof MailboxEnvelope.Type

export const MailboxPostReply = Schema.Struct({
  accepted: Schema.Array(Schema.String),
  /** An envelope that was rejected as "invalid" or "too_large" will never be accepted: do not send it again. */
  rejected: Schema.Array(Schema.Struct({ id: Schema.String, reason: Schema.String }))
})
export type MailboxPostReply = typeof MailboxPostReply.Type

export const MailboxFetchReply = Schema.Struct({ envelopes: Schema.Array(Schema.Unknown) })

export const MailboxAckReply = Schema.Struct({ deleted: NonNegativeInt })

export const MailboxReceipt = Schema.Struct({
  id: Schema.String,
  status: Schema.Literals(["pending", "delivered", "expired", "unknown"])
})
export type MailboxReceipt = typeof MailboxReceipt.Type

export const MailboxReceiptsReply = Schema.Struct({ receipts: Schema.Array(MailboxReceipt) })

/** One sealed record of a computer. Its id is the computer's mailbox, a colon, and the item's own name. */
export const MobileSyncRecord = Schema.Struct({
  collection: Schema.String,
  id: Schema.String,
  alg: Schema.String,
  ciphertext: Schema.String,
  updatedAt: Schema.String,
  deletedAt: Schema.optionalKey(Schema.NullOr(Schema.String)),
  seq: Schema.Number
})
export type MobileSyncRecord = typeof MobileSyncRecord.Type

export const MobileSyncPage = Schema.Struct({
  records: Schema.Array(Schema.Unknown),
  /** Where the next page begins. */
  cursor: NonNegativeInt
})

export const MAX_SYNC_RECORDS_PER_PAGE = 200
