import medium from "./VeskoraSansV1-Medium.woff2"
import semibold from "./VeskoraSansV1-SemiBold.woff2"

/** Packed to less than half. */
export const SANS_FILES = { medium, semibold }
