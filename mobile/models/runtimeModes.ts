import type { RuntimeMode } from "@quarnix/contracts/orchestration/turnInputs"

export interface RuntimeModeChoice {
  readonly mode: RuntimeMode
  readonly label: string
  readonly description: string
}

/** How much an agent does before it asks, from the least on. */
export const RUNTIME_MODE_CHOICES: ReadonlyArray<RuntimeModeChoice> = [
  { mode: "approval-required", label: "每一步都先问我", description: "动文件、跑操作之前都等你点头" },
  { mode: "auto-accept-edits", label: "改文件不用问", description: "改文书、材料直接改，别的操作还是先问" },
  { mode: "auto", label: "常规的直接办", description: "平常的操作直接办，拿不准的再问" },
  { mode: "full-access", label: "全部放手", description: "都不用问，办完告诉你" }
]
