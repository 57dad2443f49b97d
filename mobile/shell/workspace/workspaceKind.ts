import { workspaceInAddress } from "./workspaceInAddress"

/** The screens alone, with a list and a third pane beside them, or with a drawer below them. */
type WorkspaceKind = "compact" | "split" | "drawer"

/**
 * What stands around the screens. Wide windows are served by the two panes of the main tabs, so the screens have every
 * window to themselves. "split" here wakes the split workspace.
 */
const USUAL: WorkspaceKind = "compact"

export const WORKSPACE: WorkspaceKind = workspaceInAddress() ?? USUAL
