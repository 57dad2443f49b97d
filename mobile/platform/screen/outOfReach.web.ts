import type { ViewProps } from "react-native"

/** In a browser, `inert` keeps out all three. */
export const outOfReach = (covered: boolean): ViewProps => ({ inert: covered }) as ViewProps
