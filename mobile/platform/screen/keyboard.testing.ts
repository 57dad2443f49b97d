import type { Keyboard } from "./keyboard"

export const keyboard: Keyboard = { height: () => 0, subscribe: () => () => undefined }
