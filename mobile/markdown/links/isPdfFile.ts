import { splitMarkdownLinkSearchAndHash } from "./destinations"
import { bareMimeType } from "./mediaTypes"

/** Said of files of which nobody knows what they are. */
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
