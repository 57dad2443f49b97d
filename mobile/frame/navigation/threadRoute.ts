interface ThreadRouteParams {
  readonly environmentId: string
  readonly threadId: string
}

export interface ThreadSelectionInstruction {
  readonly type: "push" | "replace" | "navigate"
  readonly route: "Thread"
  readonly params: ThreadRouteParams & { readonly from?: "list" }
}

/**
 * From a list the way back leads to the list. From the drawer one conversation takes the place of another, so that
 * looking through ten of them does not leave ten screens to go back through.
 */
export const resolveThreadSelectionInstruction = (
  routeName: string,
  { environmentId, threadId }: ThreadRouteParams,
  source: "drawer" | "list" = "drawer"
): ThreadSelectionInstruction => {
  const params = { environmentId, threadId }
  if (source === "list") return { type: "push", route: "Thread", params: { ...params, from: "list" } }
  const replaces = routeName === "Thread" || routeName === "Threads"
  return { type: replaces ? "replace" : "navigate", route: "Thread", params }
}

/** A narrow conversation was opened from the drawer, and shows the drawer's button in place of the way back. */
export const resolveThreadRoutePresentation = ({
  from,
  hasPreviousPage = false,
  hasReturnHandler = false,
  usesSplitView
}: {
  readonly usesSplitView: boolean
  readonly from?: string | null | undefined
  readonly hasReturnHandler?: boolean | undefined
  readonly hasPreviousPage?: boolean | undefined
}) => {
  const isNarrowThread = !usesSplitView && from !== "list" && !hasReturnHandler
  return {
    isNarrowThread,
    gestureEnabled: usesSplitView || hasPreviousPage,
    headerBackVisible: !isNarrowThread && !usesSplitView
  }
}
