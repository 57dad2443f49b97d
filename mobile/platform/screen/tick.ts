import { haptics } from "./haptics"

/** Felt with a press that chooses or opens something. A phone that cannot do it does everything else. */
export const tick = (): void => void haptics.selection().catch(() => undefined)
