import type { SystemColors } from "./systemColors"

export const systemColors: SystemColors = {
  available: () => false,
  palette: () => ({}),
  subscribe: () => () => {}
}
