/** The beginning of a text, by the length that strings count. Leaves no half of a character at the end. */
export const cutText = (text: string, length: number): string => {
  const cut = text.slice(0, length)
  return cut.length < text.length ? cut.replace(/[\ud800-\udbff]$/, "") : cut
}
