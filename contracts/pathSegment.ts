import * as Schema from "effect/Schema"

/**
 * For an identifier that travels as one segment of a path, percent-encoded. Refused are "." and "..", which would name
 * another path whatever their encoding, and text that cannot be encoded.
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
