import type { FilePicking } from "./filePicking"

/** A user who chooses nothing. */
export const filePicking: FilePicking = {
  pickFiles: async () => [],
  pickMedia: async () => [],
  lostPhotograph: async () => null
}
