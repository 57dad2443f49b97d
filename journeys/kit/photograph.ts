import type { ChosenFile } from "./anyPhone.ts"

const WHITE_POINT =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8/5+hHgAHggJ/PchI7wAAAABJRU5ErkJggg=="

/** A picture of this name, with a single white point in it. */
export const photographOf = (name: string): ChosenFile => ({
  name: `${name}.png`,
  mimeType: "image/png",
  buffer: Buffer.from(WHITE_POINT, "base64")
})
