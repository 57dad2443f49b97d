import { haptics } from "../../platform/screen/haptics"

/** Lets the user feel that the press counted. A phone without haptics is no failure. */
export const tap = (): void => void haptics.impact("light").catch(() => undefined)
