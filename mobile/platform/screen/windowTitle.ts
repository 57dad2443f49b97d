/** Names the window by what is on the screen, or by the app alone. Only browsers show it. */
export const showWindowTitle: (titleNow: () => string) => void = () => undefined
