import { splitMarkdownLinkSearchAndHash } from "./destinations"
import { ANY_BYTES, bareMimeType } from "./mediaTypes"

/** Decides by the file's type or, if that says nothing, by its name, which may be the end of an address. */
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
