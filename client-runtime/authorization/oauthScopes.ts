import * as Schema from "effect/Schema"

/** Printable ASCII without space, double quote and backslash. */
const SCOPE_TOKEN = /^[\x21\x23-\x5B\x5D-\x7E]+$/

class OAuthScopeEncodingError extends Schema.TaggedError<OAuthScopeEncodingError>()(
  "OAuthScopeEncodingError",
  {
    scopes: Schema.Array(Schema.String),
    invalidScopes: Schema.Array(Schema.String),
    duplicateScopes: Schema.Array(Schema.String)
  }
) {
  override get message() {
    return "OAuth scopes must be non-empty, syntactically valid, and unique."
  }
}

/** The distinct scopes of a text, or null where it is no scope list. */
export const parseOAuthScope = (text: string): ReadonlyArray<string> | null => {
  const pieces = text.split(" ")
  return pieces.every((piece) => SCOPE_TOKEN.test(piece)) ? [...new Set(pieces)] : null
}

/** Like `parseOAuthScope`, but null if any scope is not allowed: a request is granted as a whole or not at all. */
export const parseAllowedOAuthScope = (request: {
  readonly value: string
  readonly allowedScopes: ReadonlySet<string>
}): ReadonlyArray<string> | null => {
  const scopes = parseOAuthScope(request.value)
  return scopes?.every((scope) => request.allowedScopes.has(scope)) === true ? scopes : null
}

/** Throws for an invalid scope list, which is a mistake in the calling code. */
export const encodeOAuthScope = (scopes: ReadonlyArray<string>): string => {
  const invalidScopes = scopes.filter((scope) => !SCOPE_TOKEN.test(scope))
  const duplicateScopes = [...new Set(scopes.filter((scope, index) => scopes.indexOf(scope) < index))]
  if (scopes.length === 0 || invalidScopes.length > 0 || duplicateScopes.length > 0) {
    throw new OAuthScopeEncodingError({ scopes, invalidScopes, duplicateScopes })
  }
  return scopes.join(" ")
}

export const oauthScopeSetEquals = (text: string, scopes: ReadonlyArray<string>): boolean => {
  const parsed = parseOAuthScope(text)
  return (
    parsed !== null &&
    parsed.length === new Set(scopes).size &&
    parsed.every((scope) => scopes.includes(scope))
  )
}
