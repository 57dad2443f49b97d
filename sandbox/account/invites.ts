/*
 * Hands out invite codes and keeps count of their uses. `check` only reads, so it can run when an
 * SMS code is requested; `use` takes one use away when the number is registered. Callers pass in
 * the time, in milliseconds.
 */
import type { Store } from "../store.ts"
import { AccountRefusal } from "./accountRefusal.ts"
import { newInviteCode } from "./secrets.ts"

const DAY_MS = 86_400_000
const INVITE_LIFE_MS = 30 * DAY_MS
const INVITE_USES = 5

interface Invite {
  readonly code: string
  readonly usesLeft: number
  readonly expiresAt: number
}

export class Invites {
  readonly #store: Store

  constructor(store: Store) {
    this.#store = store
  }

  create(now: number): void {
    this.#store
      .prepare("INSERT INTO account_invites VALUES (?, ?, ?, ?)")
      .run(newInviteCode(), INVITE_USES, now, now + INVITE_LIFE_MS)
  }

  /** Those that still let somebody in, the newest first. */
  open(now: number): ReadonlyArray<Invite> {
    return this.#store
      .prepare(
        `SELECT code, uses_left, expires_at FROM account_invites
         WHERE uses_left > 0 AND expires_at > ? ORDER BY created_at DESC, rowid DESC`
      )
      .all(now)
      .map((row) => ({
        code: String(row.code),
        usesLeft: Number(row.uses_left),
        expiresAt: Number(row.expires_at)
      }))
  }

  /** Answers with the code as it was given out, or throws what is wrong with it. */
  check(typed: string | undefined, now: number): string {
    // Codes are made of capitals and digits, so " abcd2345 " is found as "ABCD2345".
    const code = typed?.trim().toUpperCase()
    if (code === undefined || code === "") throw new AccountRefusal({ code: "invite_required" })
    const invite = this.#store.prepare("SELECT * FROM account_invites WHERE code = ?").get(code)
    if (invite === undefined) throw new AccountRefusal({ code: "invite_invalid" })
    // Expiry is tested first, so a code both expired and used up is refused as expired.
    if (Number(invite.expires_at) <= now) throw new AccountRefusal({ code: "invite_expired" })
    if (Number(invite.uses_left) <= 0) throw new AccountRefusal({ code: "invite_exhausted" })
    return code
  }

  use(code: string | undefined, now: number): void {
    // Checked again because the last use may have gone since the SMS code was requested; this also
    // keeps `uses_left` from falling below zero.
    const checked = this.check(code, now)
    this.#store.prepare("UPDATE account_invites SET uses_left = uses_left - 1 WHERE code = ?").run(checked)
  }
}
