/** Starts the app once no other window of it is at work. A phone has only one. */
export type StartAlone = (start: () => void) => void

export const startAlone: StartAlone = (start) => start()
