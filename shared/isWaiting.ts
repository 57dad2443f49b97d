/** Whether a wait of `ms` milliseconds that ends at `until` is still on. Setting the clock back does not prolong it. */
export const isWaiting = (until: number, ms: number, now: number): boolean => until > now && until - now <= ms
