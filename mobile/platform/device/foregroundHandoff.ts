/** How many pickers and share sheets of the system lie over the app. */
let handoffs = 0

/** The user has only stepped aside: the app must be as it was when she comes back. The result ends that. */
export const beginForegroundHandoff = (): (() => void) => {
  handoffs += 1
  let isAway = true
  return () => {
    if (isAway) handoffs -= 1
    isAway = false
  }
}

export const isForegroundHandoffActive = (): boolean => handoffs > 0
