/** A browser would have to fetch them first. */
export default function ScreensAhead() {
  return null
}
