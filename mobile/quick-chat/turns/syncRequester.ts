let requester: (() => void) | null = null

/** Sets the one function that is called whenever there is something new for the computers. Returns what takes it away. */
export const registerQuickSyncRequester = (request: () => void): (() => void) => {
  requester = request
  return () => {
    if (requester === request) requester = null
  }
}

export const requestQuickSyncIfStarted = (): void => requester?.()
