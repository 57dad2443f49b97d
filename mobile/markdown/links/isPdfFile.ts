import { splitMarkdownLinkSearchAndHash } from "./destinations"
import { bareMimeType } from "./mediaTypes"

/** The type that servers give for a file whose type they do not know. */
const ANY_BYTES = "application/octet-stream"

/** By its type or, where that tells nothing, by its name, which may be the end of an address. */
export const isPdfFile = ({
  mimeType,
  name
}: {
  readonly name: string
  readonly mimeType?: string | undefined
}): boolean => {
  const type = bareMimeType(mimeType)
  if (type !== "" && type !== ANY_BYTES) return type === "application/pdf"
  return /\.pdf$/i.test(splitMarkdownLinkSearchAndHash(name).path)
}
