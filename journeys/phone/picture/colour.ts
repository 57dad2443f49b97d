/** The app gives the system its colours as numbers: opacity, red, green and blue in a byte each. */
export const colourOf = (value: unknown): string => {
  if (typeof value !== "number") return "transparent"
  const byte = (shift: number) => (value >>> shift) & 255
  return `rgb(${byte(16)} ${byte(8)} ${byte(0)} / ${(byte(24) / 255).toFixed(3)})`
}
