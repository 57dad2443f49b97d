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

/** The computer's page holds what these screens show, so it takes their place. */
export const shouldReplaceWithComputer = (routeName: string): boolean =>
  SCREENS_OF_THE_COMPUTER.includes(routeName)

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
