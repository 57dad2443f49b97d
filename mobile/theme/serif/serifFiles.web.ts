import regular from "./VeskoraSerifV2-Regular.woff2"
import semibold from "./VeskoraSerifV2-SemiBold.woff2"

/** Compressed (WOFF2), these files have less than half the size. */
export const SERIF_FILES = { regular, semibold }
