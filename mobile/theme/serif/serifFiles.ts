import regular from "./VeskoraSerifV2-Regular.ttf"
import semibold from "./VeskoraSerifV2-SemiBold.ttf"

export const SERIF_FILES = { regular, semibold }
