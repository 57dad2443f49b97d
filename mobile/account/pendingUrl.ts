// A link that reaches the app before anyone has signed in opens afterwards.

let pending: string | null = null

/** Of several links only the latest counts. */
export const rememberPendingUrl = (url: string): void => {
  pending = url
}

/** Returns the remembered link, and forgets it. */
export const takePendingUrl = (): string | null => {
  const url = pending
  pending = null
  return url
}
