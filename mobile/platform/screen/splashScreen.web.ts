import type { SplashScreen } from "./splashScreen"

/** A page paints its background at once and needs no cover. */
export const splashScreen: SplashScreen = { keep: () => Promise.resolve(), hide: () => Promise.resolve() }
