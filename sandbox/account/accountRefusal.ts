import * as Data from "effect/Data"

/** The status that goes with each thing the account service refuses. */
const STATUS = {
  request_invalid: 400,
  phone_invalid: 400,
  device_invalid: 400,
  password_invalid: 400,
  code_invalid: 400,
  code_expired: 400,
  credentials_invalid: 401,
  token_invalid: 401,
  token_expired: 401,
  invite_required: 403,
  invite_invalid: 403,
  invite_expired: 403,
  invite_exhausted: 403,
  // Not 404, by which clients know a service that has no passwords at all.
  account_not_found: 409,
  rate_limited: 429
} as const

type AccountRefusalCode = keyof typeof STATUS

export class AccountRefusal extends Data.TaggedError("AccountRefusal")<{
  readonly code: AccountRefusalCode
  /** Whole seconds to wait before the same request makes sense again. */
  readonly retryAfter?: number
}> {
  get status(): number {
    return STATUS[this.code]
  }

  get body() {
    const { code, retryAfter } = this
    return { error: { code, ...(retryAfter === undefined ? {} : { retryAfter }) } }
  }
}
