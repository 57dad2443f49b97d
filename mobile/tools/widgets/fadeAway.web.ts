/** In a browser, an error would follow where the screen goes while something on it still fades. */
export const fadeAway = undefined
