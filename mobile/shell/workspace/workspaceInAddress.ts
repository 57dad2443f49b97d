/** For development: the workspace that the page's address asks for. The app on a phone has no address. */
export const workspaceInAddress: () => "split" | "drawer" | null = () => null
