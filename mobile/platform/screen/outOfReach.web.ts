import type { ViewProps } from "react-native"

/** In a browser, `inert` keeps out touches, the keyboard and screen readers. */
export const outOfReach = (covered: boolean): ViewProps => ({ inert: covered }) as ViewProps
