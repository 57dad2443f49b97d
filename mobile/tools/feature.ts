import type { Feature } from "../theme/navigation/feature"

export const tools: Feature = { tabs: { tools: () => import("./ToolsTab") } }
