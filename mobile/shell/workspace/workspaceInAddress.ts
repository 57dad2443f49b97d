/** For whoever works on them: which workspace the address of the page asks for. A phone's app has no address. */
export const workspaceInAddress: () => "split" | "drawer" | null = () => null
