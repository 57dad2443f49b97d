import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"

/** What stands under a case's title: its stage, and what the lawyer is in it. */
export const caseMetaLine = (entry: VeskoraCaseListEntry): string =>
  [
    entry.matterType === "non_litigation" ? "非诉" : null,
    entry.stage.label,
    entry.instanceLabel === "二审" ? "二审" : null,
    entry.roleLabel
  ]
    .filter(Boolean)
    .join(" · ")
