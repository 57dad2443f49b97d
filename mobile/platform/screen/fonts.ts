import { type FontSource, loadAsync } from "expo-font"

/** Makes families known to the screen, each from a file that the bundler has put into the app. */
export const loadFonts = (families: Readonly<Record<string, FontSource>>): Promise<void> =>
  loadAsync({ ...families })
