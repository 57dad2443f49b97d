import type * as Native from "./workspaceInAddress"

export const workspaceInAddress: typeof Native.workspaceInAddress = () => {
  const asked = new URLSearchParams(window.location.search).get("workspace")
  return asked === "split" || asked === "drawer" ? asked : null
}
