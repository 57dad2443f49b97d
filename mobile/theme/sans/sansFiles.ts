import medium from "./VeskoraSansV1-Medium.ttf"
import semibold from "./VeskoraSansV1-SemiBold.ttf"

export const SANS_FILES = { medium, semibold }
