import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"

/** The answer of a steward that has nothing to report. */
export const QUIET_SNAPSHOT: VeskoraAssistantSnapshot = {
  generatedAt: "2026-12-14T09:00:00+08:00",
  today: "2026-12-14",
  runtimeStage: "ready",
  patrol: {},
  waiting: [],
  waitingCount: 0,
  doing: [],
  doneToday: [],
  routines: [],
  truncated: false
}
