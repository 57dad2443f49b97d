/** Whether a wait of so many milliseconds, until that moment, is still on. A clock that was set back does not prolong it. */
export const isWaiting = (until: number, ms: number, now: number): boolean => until > now && until - now <= ms
