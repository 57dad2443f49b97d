import type { ViewProps } from "react-native"

/** The browser has one word for all three. */
export const outOfReach = (covered: boolean): ViewProps => ({ inert: covered }) as ViewProps
