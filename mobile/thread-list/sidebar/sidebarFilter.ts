import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { MenuActionItem } from "../../theme/views/menu/menuActions"
import type { ListNarrowing } from "../list/useThreadListEntries"
import type { HomeProjectScope } from "../projects/projectGroups"

export interface SidebarFilter {
  readonly environmentId: EnvironmentId | null
  /** The key of a case as lists show it. */
  readonly scopeKey: string | null
}

export const ALL_CONVERSATIONS: SidebarFilter = { environmentId: null, scopeKey: null }

interface Choices {
  readonly environments: ReadonlyArray<{ readonly environmentId: EnvironmentId; readonly label: string }>
  readonly scopes: ReadonlyArray<HomeProjectScope>
}

const state = (isOn: boolean) => (isOn ? ("on" as const) : ("off" as const))

const whereIs = (projects: HomeProjectScope["projects"], environments: Choices["environments"]): string =>
  environments
    .filter((computer) => projects.some(({ environmentId }) => environmentId === computer.environmentId))
    .map(({ label }) => label)
    .join("、")

export const sidebarFilterActions = (
  { environmentId, scopeKey }: SidebarFilter,
  { environments, scopes }: Choices
): ReadonlyArray<MenuActionItem> => [
  {
    id: "environment",
    title: "电脑",
    subactions: [
      {
        id: "environment:all",
        title: "所有电脑",
        subtitle: "显示所有电脑的会话",
        state: state(environmentId === null)
      },
      ...environments.map((each) => ({
        id: `environment:${each.environmentId}`,
        title: each.label,
        state: state(each.environmentId === environmentId)
      }))
    ]
  },
  {
    id: "project",
    title: "案件",
    attributes: { hidden: scopes.length === 0 },
    subactions: [
      {
        id: "project:all",
        title: "所有案件",
        subtitle: "显示所有案件的会话",
        state: state(scopeKey === null)
      },
      ...scopes.map(({ key, projects, title }) => ({
        id: `project:${key}`,
        title,
        // Another computer may have a case of the same name.
        ...(environments.length > 1 && { subtitle: whereIs(projects, environments) }),
        state: state(key === scopeKey)
      }))
    ]
  }
]

/** The filter after a press in its menu. An entry whose case or computer is gone changes nothing. */
export const filterAfterPress = (
  filter: SidebarFilter,
  event: string,
  { environments, scopes }: Choices
): SidebarFilter => {
  const colon = event.indexOf(":")
  const [kind, chosen] = [event.slice(0, colon), event.slice(colon + 1)]
  if (kind === "environment") {
    const computer = environments.find(({ environmentId }) => environmentId === chosen)
    return computer || chosen === "all"
      ? { ...filter, environmentId: computer?.environmentId ?? null }
      : filter
  }
  const scope = scopes.find(({ key }) => key === chosen)
  return scope || chosen === "all" ? { ...filter, scopeKey: scope?.key ?? null } : filter
}

/** A case that the chosen computer does not have counts as no choice. */
export const narrowingOf = (
  { environmentId, scopeKey }: SidebarFilter,
  { scopes }: Pick<Choices, "scopes">
): ListNarrowing => ({
  environmentId,
  projectRefs: scopes.find(({ key }) => key === scopeKey)?.projectRefs ?? null
})
