import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import type { ClientSettings } from "@quarnix/contracts/settings/clientSettings"
import { entryOf } from "@quarnix/shared/entryOf"
import { derivePhysicalProjectKey, type ProjectGroupingMode } from "./projectGroups"

/** How projects are grouped, and which folders differ from that. */
export type ProjectGroupingSettings = Pick<
  ClientSettings,
  "sidebarProjectGroupingMode" | "sidebarProjectGroupingOverrides"
>

export const selectProjectGroupingSettings = ({
  sidebarProjectGroupingMode,
  sidebarProjectGroupingOverrides
}: ProjectGroupingSettings): ProjectGroupingSettings => ({
  sidebarProjectGroupingMode,
  sidebarProjectGroupingOverrides
})

// A folder keeps its place and its own grouping when it is opened anew: both go by the folder, not by the record.

export const getProjectOrderKey = derivePhysicalProjectKey
export const deriveProjectGroupingOverrideKey = derivePhysicalProjectKey

export const resolveProjectGroupingMode = (
  project: ScopedProject,
  { sidebarProjectGroupingMode, sidebarProjectGroupingOverrides }: ProjectGroupingSettings
): ProjectGroupingMode =>
  entryOf(sidebarProjectGroupingOverrides, deriveProjectGroupingOverrideKey(project)) ??
  sidebarProjectGroupingMode

/** The phone's choice as it is stored. Older versions of the app read the second field alone. */
export const mobileProjectGroupingModePatch = (projectGroupingMode: ProjectGroupingMode) => ({
  projectGroupingMode,
  projectGroupingEnabled: projectGroupingMode !== "separate"
})
