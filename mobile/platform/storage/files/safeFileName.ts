import { withoutForbiddenSigns } from "./forbiddenSigns"

/** The longest name that file systems take, less the ending that a file has while it is written. */
const LONGEST_NAME_BYTES = 255 - 16

const bytesOf = (text: string) => new TextEncoder().encode(text).length

const shortened = (name: string): string => {
  if (bytesOf(name) <= LONGEST_NAME_BYTES) return name
  const ending = /\.\w{1,16}$/.exec(name)?.[0] ?? ""
  const characters = Array.from(name.slice(0, name.length - ending.length))
  while (bytesOf(characters.join("") + ending) > LONGEST_NAME_BYTES) characters.pop()
  return characters.join("").trimEnd() + ending
}

/** Characters that nobody sees. Private ones stay: banks and the police write rare names with them. */
const INVISIBLE = /[\p{Cc}\p{Cf}\p{Cs}]/gu

const cleaned = (name: string): string => {
  const last = name.split(/[\\/]/).at(-1) ?? ""
  const kept = withoutForbiddenSigns(last).replace(INVISIBLE, "").trim()
  return /^\.*$/.test(kept) ? "" : shortened(kept)
}

/**
 * Makes a name from outside safe for a file on this phone: it leads into no other folder, and every file system takes
 * it. The first proposal of which something is left counts.
 */
export const safeFileName = (...proposals: ReadonlyArray<string>): string =>
  proposals.map(cleaned).find((name) => name !== "") ?? "文件"
