import type { Store } from "../store.ts"
import { AccountRefusal } from "./accountRefusal.ts"
import { Attempts } from "./attempts.ts"
import { fingerprint, newSmsCode } from "./secrets.ts"

export const CODE_LIFE_SECONDS = 300
export const SECONDS_BETWEEN_CODES = 60
const CODE_TRIES = 5
/** As many as a phone shows at a glance. */
const MESSAGES_SHOWN = 10

interface SmsMessage {
  readonly phone: string
  readonly code: string
  readonly sentAt: number
  readonly expiresAt: number
}

/** The codes sent to phones. What is stored can check a code but not tell it. */
export class SmsCodes {
  readonly #store: Store
  readonly #requests = new Attempts({ limit: 1, windowMs: SECONDS_BETWEEN_CODES * 1000 })
  #messages: ReadonlyArray<SmsMessage> = []

  constructor(store: Store) {
    this.#store = store
  }

  /** The messages that would now be on people's phones, the newest first. */
  messages(now: number): ReadonlyArray<SmsMessage> {
    return this.#messages.filter(({ expiresAt }) => expiresAt > now)
  }

  /** Sends a new code, which replaces the one before. An invite stays with it until it is entered. */
  send(phone: string, invite: string | null, now: number): void {
    const retryAfter = this.#requests.take(phone, now)
    if (retryAfter !== null) throw new AccountRefusal({ code: "rate_limited", retryAfter })
    const code = newSmsCode()
    const expiresAt = now + CODE_LIFE_SECONDS * 1000
    this.#store
      .prepare("INSERT OR REPLACE INTO account_sms_codes VALUES (?, ?, ?, ?, ?)")
      .run(phone, fingerprint(phone + code), invite, CODE_TRIES, expiresAt)
    this.#messages = [{ phone, code, sentAt: now, expiresAt }, ...this.messages(now)].slice(0, MESSAGES_SHOWN)
  }

  /** Answers with the invite that came with the code; a wrong code costs one of its tries. */
  check(phone: string, code: string, now: number): string | null {
    const sent = this.#store.prepare("SELECT * FROM account_sms_codes WHERE phone = ?").get(phone)
    if (sent === undefined || Number(sent.expires_at) <= now || Number(sent.tries_left) <= 0) {
      throw new AccountRefusal({ code: "code_expired" })
    }
    if (!Buffer.from(fingerprint(phone + code)).equals(sent.fingerprint as Uint8Array)) {
      this.#store
        .prepare("UPDATE account_sms_codes SET tries_left = tries_left - 1 WHERE phone = ?")
        .run(phone)
      throw new AccountRefusal({ code: "code_invalid" })
    }
    return sent.invite === null ? null : String(sent.invite)
  }

  /** A code serves once; whoever has used one may ask for the next at once. */
  used(phone: string): void {
    this.#store.prepare("DELETE FROM account_sms_codes WHERE phone = ?").run(phone)
    this.#messages = this.#messages.filter((message) => message.phone !== phone)
    this.#requests.forget(phone)
  }
}
