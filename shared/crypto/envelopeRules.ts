// The rules of envelopes that need no encryption. The app needs them at its start, and loads the encryption later.

/** The longest envelope that the mailbox takes. */
export const MAX_ENVELOPE_CHARACTERS = 350_000

export class InvalidEnvelopeError extends Error {
  override readonly name = "InvalidEnvelopeError"
}

/** Whether this is a UUID in lower case. Capital letters are refused, because the id is part of what is sealed. */
export const isEnvelopeId = (id: unknown): id is string =>
  typeof id === "string" && /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/.test(id)

export const isMailboxAddress = (address: unknown): address is string =>
  typeof address === "string" && /^[A-Za-z0-9._:-]{1,128}$/.test(address)
