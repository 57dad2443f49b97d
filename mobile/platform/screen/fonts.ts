import { type FontMap, loadAsync } from "expo-font"

export { FontDisplay } from "expo-font"

/** Makes families known to the screen, each from files that the bundler has put into the app. */
export const loadFonts = (families: FontMap): Promise<void> => loadAsync(families)
