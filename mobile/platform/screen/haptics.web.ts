import type { Haptics } from "./haptics"

const nothing = () => Promise.resolve()

export const haptics: Haptics = { selection: nothing, impact: nothing, outcome: nothing }
