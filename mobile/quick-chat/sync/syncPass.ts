import { InvalidEnvelopeError } from "@quarnix/shared/crypto/envelopeRules"
import type { MailboxClient } from "../../mailbox/mailboxClient"

/** One round of sending and fetching, which belongs to one account. */
export interface SyncPass {
  readonly mailbox: Pick<MailboxClient, "ack" | "fetch" | "lastFailureCode" | "post" | "receipts">
  /** Awaits the promise. If another account has signed in meanwhile, the pass ends there. */
  readonly whileSignedIn: <A>(waited: Promise<A>) => Promise<A>
  /** Notes a failure. The pass goes on. */
  readonly fail: (code: string) => void
  readonly now: () => number
}

export class PassEnded extends Error {
  override readonly name = "PassEnded"
}

export const failureReason = (error: unknown): string =>
  error instanceof InvalidEnvelopeError || error instanceof TypeError ? "invalid_envelope" : "sync_failed"

/** Runs a step of the pass. If it fails, that is noted, and the answer is null. */
export const attempt = async <A>(
  { fail }: SyncPass,
  run: () => Promise<A>,
  codeOf: (reason: string) => string = (reason) => reason
): Promise<A | null> => {
  try {
    return await run()
  } catch (error) {
    if (error instanceof PassEnded) throw error
    fail(codeOf(failureReason(error)))
    return null
  }
}
