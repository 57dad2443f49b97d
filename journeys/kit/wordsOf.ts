import { inflateRawSync } from "node:zlib"

const WORDS = "word/document.xml"

/** What stands in a Word file. Each file in the package is packed by itself, right after its name. */
export const wordsOf = (document: Buffer): string => {
  const name = document.indexOf(WORDS)
  const start = name + WORDS.length + document.readUInt16LE(name - 2)
  return inflateRawSync(document.subarray(start))
    .toString()
    .replace(/<[^>]+>/g, "")
}
