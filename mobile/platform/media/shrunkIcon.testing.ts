import type { ShrunkIcon } from "./shrunkIcon"

/** Nothing is drawn in tests: each picture becomes the same small one. */
export const shrunkIcon: ShrunkIcon = async () => "data:image/png;base64,U01BTEw="
