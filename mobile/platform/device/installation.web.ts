import Constants from "expo-constants"
import type { Installation } from "./installation"

/** A page is loaded whole, with the description it was built from. */
export const installation: Installation = Constants.expoConfig ?? {}
