const LONGEST = 18

/** A short title for a conversation that began with these words. */
export const titleFrom = (words: string): string => {
  const sentence = words.trim().split(/[\n。！？!?；;]/, 1)[0] ?? ""
  const polite = sentence.replace(/^(?:请|麻烦)?(?:帮我|给我|帮忙)?/, "").trim()
  const characters = Array.from(polite === "" ? sentence : polite)
  return characters.length > LONGEST ? `${characters.slice(0, LONGEST).join("")}…` : characters.join("")
}
