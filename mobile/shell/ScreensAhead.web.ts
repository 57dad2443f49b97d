/** Does nothing, because a browser would have to fetch the code of all screens over the network. */
export default function ScreensAhead() {
  return null
}
