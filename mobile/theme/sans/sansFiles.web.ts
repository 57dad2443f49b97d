import medium from "./VeskoraSansV1-Medium.woff2"
import semibold from "./VeskoraSansV1-SemiBold.woff2"

/** Compressed (WOFF2), these files have less than half the size. */
export const SANS_FILES = { medium, semibold }
