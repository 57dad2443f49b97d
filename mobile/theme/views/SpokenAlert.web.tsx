import type * as Native from "./SpokenAlert"

export const SpokenAlert = (() => null) as typeof Native.SpokenAlert
