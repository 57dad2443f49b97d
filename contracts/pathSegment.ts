import * as Schema from "effect/Schema"

/**
 * The schema of an identifier that is sent as one percent-encoded segment of a path. Refuses "." and "..", which would lead to
 * another path even when encoded, and text that cannot be encoded.
 */
export const PathSegment = <S extends Schema.Codec<string, string>>(identifier: S) =>
  identifier.check(
    Schema.makeFilter((text: string) => canBeSegment(text.trim()), {
      expected: "text that can be one path segment"
    })
  )

const canBeSegment = (text: string): boolean => {
  if (text === "." || text === "..") return false
  try {
    return encodeURIComponent(text) !== ""
  } catch {
    return false
  }
}
