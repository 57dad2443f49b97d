import regular from "./VeskoraSerifV2-Regular.woff2"
import semibold from "./VeskoraSerifV2-SemiBold.woff2"

/** Packed to less than half. */
export const SERIF_FILES = { regular, semibold }
