import {
  MAILBOX_PATHS,
  MailboxAckReply,
  type MailboxEnvelope,
  MailboxFetchReply,
  MailboxPostReply,
  type MailboxReceipt,
  MailboxReceiptsReply,
  MAX_ENVELOPE_BYTES,
  MAX_ENVELOPES_PER_FETCH,
  MAX_ENVELOPES_PER_POST,
  MAX_IDS_PER_REQUEST,
  MobileSyncPage
} from "@quarnix/contracts/account/mailbox"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import {
  InvalidEnvelopeError,
  isEnvelopeId,
  isMailboxAddress,
  MAX_ENVELOPE_CHARACTERS
} from "@quarnix/shared/crypto/envelopeRules"
import * as Option from "effect/Option"
import * as Predicate from "effect/Predicate"
import * as Schema from "effect/Schema"
import { ACCOUNT_SERVICE_ORIGIN, notifyAccountAuthFailure } from "../account/accountClient"
import { accountServiceErrorMessage, isAccountAuthFailure } from "../account/accountErrors"
import { getDeviceToken } from "../account/accountSession"
import { getDeviceId } from "../account/device/deviceId"

/** The service's answer does not have the agreed form. */
class MailboxClientError extends Error {
  override readonly name = "MailboxClientError"
  readonly code = "invalid_response"
  constructor() {
    super("Quick mailbox request failed: invalid_response")
  }
}

const TIME_LIMIT_MS = 15_000

export interface FetchedEnvelope {
  readonly id: string
  readonly body: string
  readonly createdAt: string
  /** Set for an envelope that is damaged or too large: it can only be deleted. */
  readonly invalidReason?: "invalid_envelope"
}

const isEnvelopeBody = (body: string): boolean => {
  if (body.length > MAX_ENVELOPE_CHARACTERS) return false
  try {
    return base64UrlToBytes(body).length <= MAX_ENVELOPE_BYTES
  } catch {
    return false
  }
}

const refuseUnless = (isFine: boolean, message: string): void => {
  if (!isFine) throw new InvalidEnvelopeError(message)
}

const checkIds = (ids: ReadonlyArray<string>): void =>
  refuseUnless(
    ids.length >= 1 &&
      ids.length <= MAX_IDS_PER_REQUEST &&
      new Set(ids).size === ids.length &&
      ids.every(isEnvelopeId),
    "Mailbox envelope ids are invalid"
  )

const textOf = (item: object, key: string): string =>
  Predicate.hasProperty(item, key) && typeof item[key] === "string" ? item[key] : ""

const fetchedEnvelope = (item: unknown): FetchedEnvelope => {
  const given = Predicate.isObjectKeyword(item) ? item : {}
  const id = textOf(given, "id")
  const envelope = {
    id: isEnvelopeId(id) ? id : "",
    body: textOf(given, "body"),
    createdAt: textOf(given, "createdAt")
  }
  const isValid =
    envelope.id !== "" &&
    envelope.body !== "" &&
    isEnvelopeBody(envelope.body) &&
    !Number.isNaN(Date.parse(envelope.createdAt))
  return isValid ? envelope : { ...envelope, invalidReason: "invalid_envelope" }
}

const errorCodeOf = async (response: Response): Promise<string | undefined> => {
  const body: unknown = await response.json().catch(() => null)
  const error = Predicate.hasProperty(body, "error") ? body.error : undefined
  return Predicate.hasProperty(error, "code") && typeof error.code === "string" ? error.code : undefined
}

const failureCode = (status: number, code: string | undefined): string => {
  if (code !== undefined && accountServiceErrorMessage(code) !== undefined) return code
  // A redirect is a failure too. A browser shows it as the status 0.
  return status === 404 || status >= 500 || status === 0 ? "temporarily_unavailable" : `http_${status}`
}

export interface MailboxClientOptions {
  /** Begins each line of the log that says how the mailbox is. */
  readonly logPrefix: string
  readonly warn?: (line: string) => void
}

/**
 * The client for this device's mailbox at the account service. If the service is away or fails, the answer is null, and the
 * log says so once. Methods throw only for invalid input, or for an answer that does not have the agreed form.
 */
export const makeMailboxClient = ({ logPrefix, warn = console.warn }: MailboxClientOptions) => {
  let failure: string | null = null

  const report = (code: string): null => {
    if (code !== failure) warn(`${logPrefix}信箱暂不可用：${code}`)
    failure = code
    return null
  }

  const request = async (path: string, body?: object): Promise<unknown> => {
    const token = getDeviceToken()
    if (token === null) {
      failure = null
      return null
    }
    const timeout = new AbortController()
    const timer = setTimeout(() => timeout.abort(), TIME_LIMIT_MS)
    try {
      const response = await fetch(ACCOUNT_SERVICE_ORIGIN + path, {
        method: body === undefined ? "GET" : "POST",
        headers: {
          authorization: `Bearer ${token}`,
          ...(body !== undefined && { "content-type": "application/json" })
        },
        redirect: "manual",
        signal: timeout.signal,
        ...(body !== undefined && { body: JSON.stringify(body) })
      })
      if (response.status !== 200) {
        const code = await errorCodeOf(response)
        if (isAccountAuthFailure(code))
          notifyAccountAuthFailure(accountServiceErrorMessage(code) ?? "", token)
        return report(failureCode(response.status, code))
      }
      const answer: unknown = await response.json().catch(() => undefined)
      if (answer === undefined) return report(timeout.signal.aborted ? "network" : "invalid_response")
      if (failure !== null) warn(`${logPrefix}信箱已恢复`)
      failure = null
      return answer
    } catch {
      return report("network")
    } finally {
      clearTimeout(timer)
    }
  }

  const ask = async <A>(
    schema: Schema.ConstraintDecoder<A>,
    path: string,
    body?: object
  ): Promise<A | null> => {
    const answer = await request(path, body)
    if (answer === null) return null
    const decoded = Schema.decodeUnknownOption(schema)(answer)
    if (Option.isNone(decoded)) throw new MailboxClientError()
    return decoded.value
  }

  return {
    /** Why the last request got no answer. */
    lastFailureCode: (): string | null => failure,

    post: async (envelopes: ReadonlyArray<MailboxEnvelope>): Promise<MailboxPostReply | null> => {
      refuseUnless(
        envelopes.length >= 1 && envelopes.length <= MAX_ENVELOPES_PER_POST,
        "Mailbox accepts 1-20 envelopes"
      )
      refuseUnless(
        envelopes.every(
          ({ body, id, to }) => isEnvelopeId(id) && isMailboxAddress(to) && isEnvelopeBody(body)
        ),
        "Mailbox envelope is invalid"
      )
      const reply = await ask(MailboxPostReply, MAILBOX_PATHS.envelopes, { envelopes })
      if (reply === null) return null
      const named = [...reply.accepted, ...reply.rejected.map(({ id }) => id)]
      const posted = new Set(envelopes.map(({ id }) => id))
      if (new Set(named).size !== named.length || !named.every((id) => posted.has(id))) {
        throw new MailboxClientError()
      }
      return reply
    },

    fetch: async (limit = 50): Promise<ReadonlyArray<FetchedEnvelope> | null> => {
      refuseUnless(
        Number.isSafeInteger(limit) && limit >= 1 && limit <= MAX_ENVELOPES_PER_FETCH,
        "Mailbox fetch limit is invalid"
      )
      const query = new URLSearchParams({ to: await getDeviceId(), limit: String(limit) })
      const reply = await ask(MailboxFetchReply, `${MAILBOX_PATHS.envelopes}?${query}`)
      return reply && reply.envelopes.map(fetchedEnvelope)
    },

    /** Deletes envelopes that were fetched and dealt with. Resolves with how many the mailbox has deleted. */
    ack: async (ids: ReadonlyArray<string>): Promise<number | null> => {
      checkIds(ids)
      const reply = await ask(MailboxAckReply, MAILBOX_PATHS.ack, { to: await getDeviceId(), ids })
      return reply && reply.deleted
    },

    /** The sealed records that computers have published after the record with this number: the first `most` of them. */
    records: (sinceSeq: number, most: number): Promise<typeof MobileSyncPage.Type | null> => {
      const query = new URLSearchParams({ sinceSeq: String(sinceSeq), limit: String(most) })
      return ask(MobileSyncPage, `${MAILBOX_PATHS.records}?${query}`)
    },

    /** What became of envelopes that this phone has sent. */
    receipts: async (ids: ReadonlyArray<string>): Promise<ReadonlyArray<MailboxReceipt> | null> => {
      checkIds(ids)
      const query = new URLSearchParams({ ids: ids.join(",") })
      const reply = await ask(MailboxReceiptsReply, `${MAILBOX_PATHS.receipts}?${query}`)
      return reply && reply.receipts
    }
  }
}

export type MailboxClient = ReturnType<typeof makeMailboxClient>
