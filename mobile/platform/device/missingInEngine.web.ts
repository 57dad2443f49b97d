/** Browsers have all of it. */
export const addMissingToEngine = (): void => {}
