/** How many pickers and share sheets of the system lie over the app. */
let handoffs = 0

const beginForegroundHandoff = (): (() => void) => {
  handoffs += 1
  let isAway = true
  return () => {
    if (isAway) handoffs -= 1
    isAway = false
  }
}

/**
 * Runs a picker, a share sheet or the like of the system. The app must not restart meanwhile, because the user comes
 * back to it.
 */
export const steppingAside = async <A>(open: () => Promise<A>): Promise<A> => {
  const comeBack = beginForegroundHandoff()
  try {
    return await open()
  } finally {
    comeBack()
  }
}

export const isForegroundHandoffActive = (): boolean => handoffs > 0
