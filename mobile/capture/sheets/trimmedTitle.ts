export const TODO_TITLE_MAX = 120
export const EVENT_TITLE_MAX = 160

/** Null for a title that no computer takes. An emoji counts as one character. */
export const trimmedTitle = (text: string, max: number): string | null => {
  const title = text.trim()
  return title === "" || [...title].length > max ? null : title
}
