import Constants from "expo-constants"
import type { Installation } from "./installation"

/** A page is always loaded together with the configuration that it was built with. */
export const installation: Installation = Constants.expoConfig ?? {}
