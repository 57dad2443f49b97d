import { haptics } from "./haptics"

/** A short vibration for a press that chooses or opens something. Does nothing on a phone that cannot vibrate. */
export const tick = (): void => void haptics.selection().catch(() => undefined)
