const utf8 = new TextEncoder()

/**
 * Joins the fields that say what a derived key or proof is for, such as purpose and session. What was derived with other fields
 * reveals nothing about it.
 */
export const labelled = (...fields: ReadonlyArray<string>): Uint8Array => utf8.encode(fields.join("|"))
