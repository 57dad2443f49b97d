/** Runs what draws the app. */
export const drawAtOnce = (draw: () => void): void => draw()
