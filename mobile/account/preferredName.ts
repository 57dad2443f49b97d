import type { AccountProfileEntry } from "@quarnix/contracts/account/accountService"

// How the app addresses its user. A character here is a code point, so that an emoji counts as one.

export const normalizePreferredName = (text: string | null | undefined): string | null =>
  (text ?? "")
    .replace(/\p{Control}/gu, "")
    .trim()
    .replace(/\s+/g, " ") || null

/** The newest name of the profile; of two equally new ones the first. */
export const pickPreferredName = (entries: ReadonlyArray<AccountProfileEntry>): string | null => {
  let newest: { readonly content: string; readonly at: string } | undefined
  for (const { category, content, createdAt, updatedAt } of entries) {
    if (category !== "preferred_name" || content.trim() === "") continue
    const at = updatedAt ?? createdAt
    if (newest === undefined || at > newest.at) newest = { content, at }
  }
  return normalizePreferredName(newest?.content)
}

export const preferredNameForUser = (
  names: Readonly<Record<string, string>> | undefined,
  userId: string
): string | null => (names !== undefined && Object.hasOwn(names, userId) ? (names[userId] ?? null) : null)

/** The name for a greeting. Null for a telephone number, masked or not, because a greeting by number looks like a fault. */
const greetingAddress = (text: string | null | undefined): string | null => {
  const name = normalizePreferredName(text)
  return name === null || /[0-9*]/.test(name) ? null : name
}

const GREETED_CHARACTERS = 6

export const displayGreetingName = (text: string | null | undefined): string | null => {
  const name = greetingAddress(text)
  if (name === null) return null
  const characters = Array.from(name)
  return characters.length > GREETED_CHARACTERS
    ? `${characters.slice(0, GREETED_CHARACTERS - 1).join("")}…`
    : name
}

export const composeGreeting = (greeting: string, name: string | null): string =>
  name === null ? greeting : `${greeting}，${name}`

/** The first character of the name, for an avatar. */
export const preferredNameInitial = (text: string | null | undefined): string | null =>
  Array.from(normalizePreferredName(text) ?? "")[0] ?? null

/** Full-width marks that fonts set in half their width. */
const isCompressiblePunctuation = (character: string): boolean => /^[，、。：；]$/.test(character)

const LARGEST_GREETING = 34
const SMALLEST_GREETING = 26
/** The space between two characters, as a share of the font size. */
const GREETING_LETTER_SPACING = 0.4 / 34

const relativeWidth = (character: string): number => {
  if (isCompressiblePunctuation(character)) return 0.5
  return /^[ -~]$/.test(character) ? 0.6 : 1
}

/** The largest size at which the greeting should still fit on one line. */
export const greetingFontSize = (text: string, availableWidth: number): number => {
  const width = Array.from(text).reduce(
    (sum, character) => sum + relativeWidth(character) + GREETING_LETTER_SPACING,
    0
  )
  if (width === 0) return LARGEST_GREETING
  return Math.min(LARGEST_GREETING, Math.max(SMALLEST_GREETING, Math.floor(availableWidth / width)))
}
