type DrawerSection = "quick" | "computer"

const SECTION_OF: Readonly<Record<string, DrawerSection>> = {
  QuickChats: "quick",
  QuickChat: "quick",
  Computer: "computer",
  Threads: "computer",
  Cases: "computer",
  CaseThreads: "computer"
}

/** The entry of the workspace drawer to which the shown screen belongs. */
export const resolveDrawerSectionHighlight = (routeName: string): DrawerSection | null =>
  SECTION_OF[routeName] ?? null

const SCREENS_OF_THE_COMPUTER = ["Thread", "Threads", "Cases", "CaseThreads"]

/** Whether the computer's page takes the place of this screen, because it holds what the screen shows. */
export const shouldReplaceWithComputer = (routeName: string): boolean =>
  SCREENS_OF_THE_COMPUTER.includes(routeName)

/** How all conversations of the computer are opened from this screen. */
export const resolveThreadsInstruction = (routeName: string) =>
  ({
    type: shouldReplaceWithComputer(routeName) ? "replace" : "navigate",
    route: "Computer",
    params: { tab: "conversation" }
  }) as const

interface ThreadParams {
  readonly environmentId: string
  readonly threadId: string
}

/**
 * How a chosen conversation is opened. What was chosen in a list leads back to it; the drawer is no place to go back to, so
 * one conversation takes the place of the other.
 */
export const resolveThreadSelectionInstruction = (
  routeName: string,
  params: ThreadParams,
  source: "drawer" | "list" = "drawer"
) => {
  if (source === "list")
    return { type: "push", route: "Thread", params: { ...params, from: source } } as const
  const isInPlace = routeName === "Thread" || routeName === "Threads"
  return { type: isInPlace ? "replace" : "navigate", route: "Thread", params } as const
}

/** Only the lowest screen can be dragged aside for the drawer. On all others, the same gesture goes back. */
export const shouldEnableWorkspaceDrawerGesture = ({
  overlayActive,
  rootStackIndex
}: {
  /** Whether the settings or a sheet lie over the app's places. */
  readonly overlayActive: boolean
  readonly rootStackIndex: number
}): boolean => !overlayActive && rootStackIndex === 0

/** Which button a conversation's header has at its left, and whether a swipe from the edge leads back. */
export const resolveThreadRoutePresentation = ({
  from,
  hasPreviousPage,
  hasReturnHandler,
  usesSplitView
}: {
  readonly usesSplitView: boolean
  readonly from?: string | undefined
  /** True for a conversation that stands for another screen, which knows where to go back to. */
  readonly hasReturnHandler?: boolean
  readonly hasPreviousPage: boolean
}) => {
  /** The conversation was opened from the drawer, so its header has the drawer's button in place of the back button. */
  const isNarrowThread = !usesSplitView && from !== "list" && hasReturnHandler !== true
  return {
    isNarrowThread,
    gestureEnabled: usesSplitView || hasPreviousPage,
    headerBackVisible: !isNarrowThread && !usesSplitView
  }
}

interface ShownRoute {
  readonly name: string
  readonly params?: object | undefined
}

const PLACES = ["Home", "QuickChats", "Computer", "Threads"]

/** Whether a screen was opened from the drawer. One that was opened from another screen leads back to that. */
export const isPlaceOfDrawer = (
  { name, params }: ShownRoute,
  {
    below = "MainTabs",
    usesSplitView
  }: { readonly usesSplitView: boolean; readonly below?: string | undefined }
): boolean => {
  const { from, fromList } = { ...params } as { readonly from?: string; readonly fromList?: unknown }
  if (name === "QuickChat") return usesSplitView || !fromList
  if (name !== "Thread") return PLACES.includes(name) && ["MainTabs", ...PLACES].includes(below)
  return !resolveThreadRoutePresentation({ usesSplitView, from, hasPreviousPage: from === "list" })
    .headerBackVisible
}

/** On Android the settings cover the drawer, which would still stand there when they close. */
export const shouldKeepDrawerOpenForSettings = (platform: string): boolean => platform === "ios"

const WORKSPACE_PATHS: ReadonlyArray<readonly [RegExp, string]> = [
  [/^(?:\/|\/chat\/?)?$/, "Home"],
  [/^\/computer\/?$/, "Computer"],
  [/^\/conversations\/?$/, "Threads"],
  [/^\/quick\/?$/, "QuickChats"],
  [/^\/quick\/[^/]+\/?$/, "QuickChat"],
  [/^\/cases\/[^/]+\/[^/]+/, "CaseThreads"],
  [/^\/cases\/?$/, "Cases"],
  [/^\/threads\/[^/]+\/[^/]+\/?$/, "Thread"]
]

/** The route behind the workspace's path; an empty text for one that the drawer does not know. */
export const workspaceRouteNameFromPath = (path: string): string =>
  WORKSPACE_PATHS.find(([form]) => form.test(path))?.[1] ?? ""
