import type { Haptics } from "./haptics"

export const haptics: Haptics = {
  selection: async () => undefined,
  impact: async () => undefined,
  outcome: async () => undefined
}
