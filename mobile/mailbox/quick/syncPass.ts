import { InvalidEnvelopeError } from "@quarnix/shared/crypto/quickEnvelope"
import type { MailboxClient } from "../mailboxClient"

/** One round of sending and fetching, which belongs to one account. */
export interface SyncPass {
  readonly mailbox: Pick<MailboxClient, "ack" | "fetch" | "lastFailureCode" | "post" | "receipts">
  /** What was waited for; unless another account is signed in by now, which ends the pass where it is. */
  readonly still: <A>(waited: Promise<A>) => Promise<A>
  /** Notes why something did not work. The pass goes on. */
  readonly fail: (code: string) => void
  readonly now: () => number
}

export class PassEnded extends Error {
  override readonly name = "PassEnded"
}

export const failureReason = (error: unknown): string =>
  error instanceof InvalidEnvelopeError || error instanceof TypeError ? "invalid_envelope" : "sync_failed"

/** What it answers; or null, with a note of why it failed. */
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
