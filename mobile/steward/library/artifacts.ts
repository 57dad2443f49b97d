import type { VeskoraAssistantArtifact } from "@quarnix/contracts/product/assistantSnapshot"
import { stageDisplayLabel } from "../rules/labels"

const ALL_STAGES = "全部"

/** The stages as computers name them. */
export const LIBRARY_STAGE_FILTERS = [
  ALL_STAGES,
  "案源接洽",
  "收案脱敏",
  "证据研判",
  "文书庭审",
  "日程协同",
  "请款收尾"
] as const
export type LibraryStage = (typeof LIBRARY_STAGE_FILTERS)[number]

export const artifactsOfStage = (
  artifacts: ReadonlyArray<VeskoraAssistantArtifact>,
  filter: LibraryStage
): ReadonlyArray<VeskoraAssistantArtifact> =>
  filter === ALL_STAGES
    ? artifacts
    : artifacts.filter(({ stage }) => stageDisplayLabel(stage) === stageDisplayLabel(filter))

const SETTLED = /已(?:复制|入卷|发|办|生成)/

export const isSettledArtifact = ({ statusLabel }: VeskoraAssistantArtifact): boolean =>
  SETTLED.test(statusLabel)
