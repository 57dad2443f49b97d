let requester: (() => void) | null = null

/** Is called whenever there is something new for the computers. There is one; the result takes it away. */
export const registerQuickSyncRequester = (request: () => void): (() => void) => {
  requester = request
  return () => {
    if (requester === request) requester = null
  }
}

export const requestQuickSyncIfStarted = (): void => requester?.()
