/*
 * Registers users by phone number, signs their devices in and answers for whoever holds a token.
 * SMS code, password, reset and exchange code all end in `#signIn`, which hands out a token and
 * stores only its fingerprint; later calls find the user again through `signedIn`. A new number
 * brings an invite, which `requestCode` checks and `verify` uses up. Invites and SMS codes work on
 * the same store, so that their changes can join one transaction.
 */
import type {
  AccountDevice,
  AccountDeviceList,
  AccountProfile,
  AccountTokenResponse,
  AccountUser,
  RequestCodeResponse
} from "@quarnix/contracts/account/accountService"
import { randomUUID } from "node:crypto"
import { atomically, type Store } from "../store.ts"
import { AccountRefusal } from "./accountRefusal.ts"
import { layOutAccountTables } from "./accountTables.ts"
import { Attempts } from "./attempts.ts"
import { Invites } from "./invites.ts"
import { hashPassword, isPassword } from "./passwords.ts"
import { fingerprint, newToken } from "./secrets.ts"
import { CODE_LIFE_SECONDS, SECONDS_BETWEEN_CODES, SmsCodes } from "./smsCodes.ts"

/**
 * Counted from the sign-in, 180 days. Using a token does not prolong it.
 */
const TOKEN_LIFE_MS = 180 * 86_400_000
const EXCHANGE_CODE_LIFE_MS = 600_000
/**
 * Per phone number, in a window that starts with the first try. With five tries made, one 60
 * seconds into the window is told to wait 840.
 */
const PASSWORD_TRIES = { limit: 5, windowMs: 900_000 }

/**
 * Eleven digits and nothing else: a country prefix, spaces or dashes are refused.
 */
const MAINLAND_MOBILE = /^1[3-9]\d{9}$/

/** Known from the first start on, so that a newcomer can look round without registering. */
const FIRST_ACCOUNT = { phone: "13800138000", preferredName: "沈律师" }

const isoTime = (at: unknown): string => new Date(Number(at)).toISOString()

/**
 * Counts code points, not UTF-16 units, so an emoji such as 😀 counts as one and not two. Both 8
 * and 64 are allowed.
 */
const isPasswordLength = (password: string): boolean => {
  const { length } = Array.from(password)
  return length >= 8 && length <= 64
}

/** An account as the console lists it. */
interface KnownAccount {
  readonly id: string
  readonly phone: string
  readonly preferredName: string | null
  readonly devices: number
}

/** Who may sign in, and who is signed in. What is refused is thrown as an `AccountRefusal`. */
export class Accounts {
  readonly invites: Invites
  readonly smsCodes: SmsCodes
  readonly #store: Store
  readonly #now: () => number
  /**
   * Held in memory only, so a restart clears the counts.
   */
  readonly #passwordTries = new Attempts(PASSWORD_TRIES)

  constructor(store: Store, now: () => number = Date.now) {
    layOutAccountTables(store)
    this.#store = store
    this.#now = now
    this.invites = new Invites(store)
    this.smsCodes = new SmsCodes(store)
    // Only a store without users is seeded. The steps belong together: if the user stayed without
    // the invite, the next start would find a user and skip both.
    if (this.known().length === 0) {
      atomically(store, () => {
        this.setPreferredName(this.#createUser(FIRST_ACCOUNT.phone).id, FIRST_ACCOUNT.preferredName)
        this.invites.create(now())
      })
    }
  }

  requestCode(phone: string, inviteCode: string | undefined): RequestCodeResponse {
    const now = this.#now()
    if (!MAINLAND_MOBILE.test(phone)) throw new AccountRefusal({ code: "phone_invalid" })
    // The invite is only checked here, not used up, so asking for a code costs none of its uses.
    // For a registered number, whatever was typed as invite is ignored.
    const invite = this.#userOf(phone) === undefined ? this.invites.check(inviteCode, now) : null
    this.smsCodes.send(phone, invite, now)
    return { expiresIn: CODE_LIFE_SECONDS, retryAfter: SECONDS_BETWEEN_CODES }
  }

  /** Signs in with the code that was sent, and registers a number that is new. */
  verify(phone: string, code: string, device: AccountDevice): AccountTokenResponse {
    const now = this.#now()
    const invite = this.smsCodes.check(phone, code, now)
    // The user is looked up now, not when the code was sent: a number registered in the meantime
    // signs in without using the invite. If the invite has run out since, `use` throws before
    // `used` is reached.
    return atomically(this.#store, () => {
      let user = this.#userOf(phone)
      if (user === undefined) {
        this.invites.use(invite ?? undefined, now)
        user = this.#createUser(phone)
      }
      const answer = this.#signIn(user, device)
      this.smsCodes.used(phone)
      return answer
    })
  }

  async passwordLogin(phone: string, password: string, device: AccountDevice): Promise<AccountTokenResponse> {
    // Counted before the first await, so that parallel guesses cannot all slip in ahead of the
    // count. Numbers without an account are counted too.
    const retryAfter = this.#passwordTries.take(phone, this.#now())
    if (retryAfter !== null) throw new AccountRefusal({ code: "rate_limited", retryAfter })
    const kept = this.#passwordOf(phone)
    const matches = await isPassword(password, kept)
    const user = this.#userOf(phone)
    // A reset may have come in between: the password compared must still be the one that counts.
    const still = this.#passwordOf(phone)
    // There is no await from the second lookup to `#signIn`, so no reset in this process can come
    // between them. Without the comparison, an old password could still gain a token after the
    // reset had deleted them all.
    if (
      !matches ||
      user === undefined ||
      kept === null ||
      still === null ||
      !Buffer.from(kept).equals(still)
    ) {
      throw new AccountRefusal({ code: "credentials_invalid" })
    }
    this.#passwordTries.forget(phone)
    return this.#signIn(user, device)
  }

  /** Sets a new password and signs out every device that was signed in without it. */
  async resetPassword(
    phone: string,
    code: string,
    password: string,
    device: AccountDevice
  ): Promise<AccountTokenResponse> {
    if (!isPasswordLength(password)) throw new AccountRefusal({ code: "password_invalid" })
    // Hashing is the only await, so it comes before the code is checked. From there on nothing
    // else in this process runs until the code is marked as used.
    const hash = await hashPassword(password)
    this.smsCodes.check(phone, code, this.#now())
    return atomically(this.#store, () => {
      const user = this.#userOf(phone)
      // The code is not marked as used in this case.
      if (user === undefined) throw new AccountRefusal({ code: "account_not_found" })
      this.#store.prepare("UPDATE account_users SET password = ? WHERE id = ?").run(hash, user.id)
      // Must come before `#signIn`, or the new token would be deleted with the old ones.
      this.#store.prepare("DELETE FROM account_tokens WHERE user_id = ?").run(user.id)
      const answer = this.#signIn(user, device)
      this.smsCodes.used(phone)
      this.#passwordTries.forget(phone)
      return answer
    })
  }

  exchange(code: string, device: AccountDevice): AccountTokenResponse {
    // Looking up and deleting are one statement, so a code can be presented once, even if it turns
    // out to be expired: the first try gets `code_expired`, a second `code_invalid`.
    const given = this.#store
      .prepare(
        `DELETE FROM account_exchange_codes WHERE fingerprint = ?
         RETURNING expires_at, (SELECT phone FROM account_users WHERE id = user_id) AS phone`
      )
      .get(fingerprint(code))
    const user = given === undefined ? undefined : this.#userOf(String(given.phone))
    if (given === undefined || user === undefined) throw new AccountRefusal({ code: "code_invalid" })
    if (Number(given.expires_at) <= this.#now()) throw new AccountRefusal({ code: "code_expired" })
    return this.#signIn(user, device)
  }

  /** Whose token this is. */
  signedIn(token: string): AccountUser {
    const now = this.#now()
    const row = this.#store
      .prepare(
        `SELECT id, phone, expires_at FROM account_tokens JOIN account_users ON id = user_id
         WHERE fingerprint = ?`
      )
      .get(fingerprint(token))
    // Expired rows stay in the table, which is how an expired token is told from an unknown one. A
    // token counts as expired from the very millisecond in `expires_at`.
    if (row === undefined) throw new AccountRefusal({ code: "token_invalid" })
    if (Number(row.expires_at) <= now) throw new AccountRefusal({ code: "token_expired" })
    this.#store
      .prepare("UPDATE account_tokens SET last_used_at = ? WHERE fingerprint = ?")
      .run(now, fingerprint(token))
    return { id: String(row.id), phone: String(row.phone) }
  }

  logout(token: string): void {
    // Refuses an unknown or expired token, where the DELETE alone would pass in silence.
    this.signedIn(token)
    this.#store.prepare("DELETE FROM account_tokens WHERE fingerprint = ?").run(fingerprint(token))
  }

  devices(token: string): AccountDeviceList {
    // `signedIn` runs before the query, so the asking device already shows this call as its last
    // use.
    const rows = this.#store
      .prepare("SELECT * FROM account_tokens WHERE user_id = ? AND expires_at > ? ORDER BY created_at DESC")
      .all(this.signedIn(token).id, this.#now())
    return {
      devices: rows.map((row) => ({
        id: String(row.device_id),
        label: String(row.label),
        platform: row.platform as AccountDevice["platform"],
        createdAt: isoTime(row.created_at),
        lastUsedAt: row.last_used_at === null ? null : isoTime(row.last_used_at),
        expiresAt: isoTime(row.expires_at)
      }))
    }
  }

  profile(token: string): AccountProfile {
    const rows = this.#store
      .prepare("SELECT * FROM account_profile_entries WHERE user_id = ? ORDER BY created_at")
      .all(this.signedIn(token).id)
    return {
      entries: rows.map((row) => ({
        id: String(row.id),
        category: String(row.category),
        content: String(row.content),
        createdAt: isoTime(row.created_at),
        updatedAt: row.updated_at === null ? null : isoTime(row.updated_at)
      }))
    }
  }

  known(): ReadonlyArray<KnownAccount> {
    // `user.id` needs its prefix: a bare `id` in the first subquery would mean the id of the
    // profile entry.
    return this.#store
      .prepare(
        `SELECT id, phone,
           (SELECT content FROM account_profile_entries
            WHERE user_id = user.id AND category = 'preferred_name') AS preferred_name,
           (SELECT count(*) FROM account_tokens WHERE user_id = user.id AND expires_at > ?) AS devices
         FROM account_users AS user ORDER BY created_at`
      )
      .all(this.#now())
      .map((row) => ({
        id: String(row.id),
        phone: String(row.phone),
        preferredName: row.preferred_name === null ? null : String(row.preferred_name),
        devices: Number(row.devices)
      }))
  }

  /** What the user wants to be called; an empty name takes it back. */
  setPreferredName(userId: string, name: string): void {
    // Deleting first keeps at most one name per user, which the subquery in `known` relies on. A
    // name of blanks only counts as empty.
    atomically(this.#store, () => {
      this.#store
        .prepare("DELETE FROM account_profile_entries WHERE user_id = ? AND category = 'preferred_name'")
        .run(userId)
      if (name.trim() === "") return
      this.#store
        .prepare("INSERT INTO account_profile_entries VALUES (?, ?, 'preferred_name', ?, ?, NULL)")
        .run(randomUUID(), userId, name.trim(), this.#now())
    })
  }

  /** A code with which another program of the same user signs in without a message to the phone. */
  createExchangeCode(userId: string): string {
    // The plain code exists only in this return value and cannot be read back from the store.
    const code = newToken()
    this.#store
      .prepare("INSERT INTO account_exchange_codes VALUES (?, ?, ?)")
      .run(fingerprint(code), userId, this.#now() + EXCHANGE_CODE_LIFE_MS)
    return code
  }

  /** Ends every sign-in as time would: its token is refused as expired from now on. */
  expireTokens(): void {
    // `min` leaves tokens that ended earlier at their own time.
    this.#store.prepare("UPDATE account_tokens SET expires_at = min(expires_at, ?)").run(this.#now())
  }

  #userOf(phone: string): AccountUser | undefined {
    const row = this.#store.prepare("SELECT id FROM account_users WHERE phone = ?").get(phone)
    return row === undefined ? undefined : { id: String(row.id), phone }
  }

  /**
   * Null stands both for an unknown number and for an account without a password, so
   * `passwordLogin` refuses the two alike.
   */
  #passwordOf(phone: string): Uint8Array | null {
    const row = this.#store.prepare("SELECT password FROM account_users WHERE phone = ?").get(phone)
    return row?.password instanceof Uint8Array ? row.password : null
  }

  /**
   * The password starts as NULL, so password login fails until `resetPassword` sets one. `phone`
   * is unique: look it up first, or the insert throws.
   */
  #createUser(phone: string): AccountUser {
    const id = randomUUID()
    this.#store.prepare("INSERT INTO account_users VALUES (?, ?, NULL, ?)").run(id, phone, this.#now())
    return { id, phone }
  }

  /** A device is signed in once: its token before this one ends. */
  #signIn(user: AccountUser, device: AccountDevice): AccountTokenResponse {
    const now = this.#now()
    const token = newToken()
    // `verify` and `resetPassword` already run inside `atomically` when they get here, so it has
    // to work nested.
    atomically(this.#store, () => {
      this.#store
        .prepare("DELETE FROM account_tokens WHERE user_id = ? AND device_id = ?")
        .run(user.id, device.id)
      this.#store
        .prepare("INSERT INTO account_tokens VALUES (?, ?, ?, ?, ?, ?, NULL, ?)")
        .run(fingerprint(token), user.id, device.id, device.label, device.platform, now, now + TOKEN_LIFE_MS)
    })
    return { token, tokenKind: "device", expiresAt: isoTime(now + TOKEN_LIFE_MS), user }
  }
}
