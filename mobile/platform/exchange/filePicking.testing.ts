import type { FilePicking } from "./filePicking"

/** Pickers in which the user chooses nothing. */
export const filePicking: FilePicking = {
  pickFiles: async () => [],
  pickMedia: async () => [],
  lostPhotograph: async () => null
}
