const utf8 = new TextEncoder()

/** What is derived from a secret for one purpose, and in one session, tells nothing of what is derived for another. */
export const labelled = (...fields: ReadonlyArray<string>): Uint8Array => utf8.encode(fields.join("|"))
