import {
  MAX_ENVELOPE_BYTES,
  type MailboxEnvelope,
  type MailboxReceipt
} from "@quarnix/contracts/account/mailbox"
import { isEnvelopeId, isMailboxAddress } from "@quarnix/shared/crypto/envelopeRules"
import { layOutTables, type Store } from "../store.ts"

const STEPS = [
  `
  CREATE TABLE mailbox_envelopes (
    id TEXT PRIMARY KEY,
    account TEXT NOT NULL,
    address TEXT NOT NULL,
    body TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    delivered_at INTEGER
  ) STRICT;

  CREATE TABLE mailbox_records (
    seq INTEGER PRIMARY KEY AUTOINCREMENT,
    account TEXT NOT NULL,
    collection TEXT NOT NULL,
    id TEXT NOT NULL,
    record TEXT NOT NULL,
    UNIQUE (account, collection, id)
  ) STRICT;
  `
]

/** The time of delivery of a letter that was given up. */
const NEVER = 0

/** What a computer publishes, sealed. The mailbox gives it its number. */
export interface PublishedRecord {
  readonly collection: string
  readonly id: string
  readonly alg: string
  readonly ciphertext: string
  readonly updatedAt: string
}

/**
 * The letters and records of all accounts, none of which can be read here. Phones come to it over HTTP; the computers of
 * the sandbox lie in the same process.
 */
export class Mailbox {
  readonly #store: Store

  constructor(store: Store) {
    layOutTables(store, "mailbox", STEPS)
    this.#store = store
  }

  /** A letter that is there already is accepted again, and stays one. */
  post(account: string, { body, id, to }: MailboxEnvelope, mayReach: boolean): string | null {
    if (!mayReach || !isEnvelopeId(id) || !isMailboxAddress(to)) return "invalid"
    if (Buffer.from(body, "base64url").length > MAX_ENVELOPE_BYTES) return "too_large"
    this.#store
      .prepare("INSERT OR IGNORE INTO mailbox_envelopes VALUES (?, ?, ?, ?, ?, NULL)")
      .run(id, account, to, body, Date.now())
    return null
  }

  fetch(account: string, address: string, limit: number) {
    return this.#store
      .prepare(
        `SELECT id, body, created_at FROM mailbox_envelopes
         WHERE account = ? AND address = ? AND delivered_at IS NULL ORDER BY created_at, rowid LIMIT ?`
      )
      .all(account, address, limit)
      .map((row) => ({
        id: String(row["id"]),
        body: String(row["body"]),
        createdAt: new Date(Number(row["created_at"])).toISOString()
      }))
  }

  /** The letters are gone; only that they came is remembered. */
  ack(account: string, address: string, ids: ReadonlyArray<string>): number {
    const take = this.#store.prepare(
      `UPDATE mailbox_envelopes SET body = '', delivered_at = ?
       WHERE id = ? AND account = ? AND address = ? AND delivered_at IS NULL`
    )
    return ids.reduce((sum, id) => sum + Number(take.run(Date.now(), id, account, address).changes), 0)
  }

  /** Gives up the letters that nobody has fetched. */
  expire(account: string, ids: ReadonlyArray<string>): void {
    const giveUp = this.#store.prepare(
      `UPDATE mailbox_envelopes SET body = '', delivered_at = ${NEVER}
       WHERE id = ? AND account = ? AND delivered_at IS NULL`
    )
    for (const id of ids) giveUp.run(id, account)
  }

  receipts(account: string, ids: ReadonlyArray<string>): ReadonlyArray<MailboxReceipt> {
    const find = this.#store.prepare(
      "SELECT delivered_at FROM mailbox_envelopes WHERE id = ? AND account = ?"
    )
    return ids.map((id) => {
      const row = find.get(id, account)
      if (row === undefined) return { id, status: "unknown" }
      const deliveredAt = row["delivered_at"]
      return {
        id,
        status: deliveredAt === null ? "pending" : deliveredAt === NEVER ? "expired" : "delivered"
      }
    })
  }

  /** Takes the place of what was published under that name, and comes after everything else. */
  publish(account: string, record: PublishedRecord): void {
    this.#store
      .prepare("INSERT OR REPLACE INTO mailbox_records (account, collection, id, record) VALUES (?, ?, ?, ?)")
      .run(account, record.collection, record.id, JSON.stringify(record))
  }

  records(account: string, sinceSeq: number, limit: number) {
    const rows = this.#store
      .prepare("SELECT seq, record FROM mailbox_records WHERE account = ? AND seq > ? ORDER BY seq LIMIT ?")
      .all(account, sinceSeq, limit)
    return {
      records: rows.map((row) => ({
        ...JSON.parse(String(row["record"])),
        // Records that were never deleted have this field, too.
        deletedAt: null,
        seq: Number(row["seq"])
      })),
      cursor: Number(rows.at(-1)?.["seq"] ?? sinceSeq)
    }
  }
}
