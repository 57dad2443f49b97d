/** Calls `draw`, which renders the app. In a browser, everything is on the page once this returns. */
export const drawAtOnce = (draw: () => void): void => draw()
