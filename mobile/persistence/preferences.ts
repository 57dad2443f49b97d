import { sanitizeRecentTools, type RecentToolEntry } from "../tools/recentTools"
import {
  MOBILE_THEME_IDS,
  MOBILE_THEME_MODES,
  type MobileThemeId,
  type MobileThemeMode
} from "../theme/colours/themeChoice"

/** Where a conversation started on the home screen goes. */
export type HomeConversationTarget =
  | { readonly kind: "quick" }
  | { readonly kind: "computer"; readonly environmentId: string; readonly projectId?: string }

/** What the user chose. A field that is absent was never chosen: its reader knows what holds then. */
export interface MobilePreferences {
  readonly homeConversationTarget?: HomeConversationTarget
  readonly computerRouteEnvironmentId?: string
  readonly computerRouteTab?: "conversation" | "cases"
  readonly quickChatModelId?: string
  readonly liveActivitiesEnabled?: boolean
  readonly themeId?: MobileThemeId
  readonly lightThemeId?: MobileThemeId
  readonly darkThemeId?: MobileThemeId
  readonly themeMode?: MobileThemeMode
  readonly materialYouStyleLayoutEnabled?: boolean
  readonly baseFontSize?: number
  readonly terminalFontSize?: number | null
  readonly markdownFontSize?: number
  readonly codeFontSize?: number | null
  readonly codeWordBreak?: boolean
  readonly connectOnboardingOptOutAccounts?: ReadonlyArray<string>
  readonly projectGroupingEnabled?: boolean
  readonly projectGroupingMode?: "repository" | "repository_path" | "separate"
  readonly planModeEnabled?: boolean
  readonly threadListSettledShelfExpanded?: boolean
  readonly threadListSnoozedShelfExpanded?: boolean
  readonly threadListStatusFilter?: "all" | "attention" | "working" | "done"
  readonly preferredNamesByUserId?: Readonly<Record<string, string>>
  readonly recentTools?: ReadonlyArray<RecentToolEntry>
}

/** A field without a value removes what is stored. */
export type MobilePreferencesPatch = {
  readonly [Field in keyof MobilePreferences]?: MobilePreferences[Field] | undefined
}

/** What a stored value is worth; undefined where it is worth nothing. */
type Reading<A> = (value: unknown) => A | undefined

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value)
const isFilled = (value: unknown): value is string => typeof value === "string" && value !== ""

const boolean: Reading<boolean> = (value) => (typeof value === "boolean" ? value : undefined)
const number: Reading<number> = (value) => (typeof value === "number" ? value : undefined)
const numberOrNull: Reading<number | null> = (value) => (value === null ? null : number(value))
const text: Reading<string> = (value) =>
  typeof value === "string" && value.trim() !== "" ? value.trim() : undefined
const oneOf =
  <const A extends string>(...values: ReadonlyArray<A>): Reading<A> =>
  (value) =>
    values.find((known) => known === value)

const homeConversationTarget: Reading<HomeConversationTarget> = (value) => {
  if (!isObject(value)) return undefined
  const { environmentId, kind, projectId } = value
  if (kind === "quick") return { kind }
  if (kind !== "computer" || !isFilled(environmentId)) return undefined
  if (projectId === undefined) return { kind, environmentId }
  return isFilled(projectId) ? { kind, environmentId, projectId } : undefined
}

const names: Reading<Readonly<Record<string, string>>> = (value) =>
  isObject(value)
    ? Object.fromEntries(
        Object.entries(value).filter(
          (entry): entry is [string, string] => entry[0] !== "" && isFilled(entry[1])
        )
      )
    : undefined

const FIELDS: {
  readonly [Field in keyof MobilePreferences]-?: Reading<NonNullable<MobilePreferences[Field]> | null>
} = {
  homeConversationTarget,
  computerRouteEnvironmentId: text,
  computerRouteTab: oneOf("conversation", "cases"),
  quickChatModelId: text,
  liveActivitiesEnabled: boolean,
  themeId: oneOf(...MOBILE_THEME_IDS),
  lightThemeId: oneOf(...MOBILE_THEME_IDS),
  darkThemeId: oneOf(...MOBILE_THEME_IDS),
  themeMode: oneOf(...MOBILE_THEME_MODES),
  materialYouStyleLayoutEnabled: boolean,
  baseFontSize: number,
  terminalFontSize: numberOrNull,
  markdownFontSize: number,
  codeFontSize: numberOrNull,
  codeWordBreak: boolean,
  connectOnboardingOptOutAccounts: (value) =>
    Array.isArray(value)
      ? value.filter((account): account is string => typeof account === "string")
      : undefined,
  projectGroupingEnabled: boolean,
  projectGroupingMode: oneOf("repository", "repository_path", "separate"),
  planModeEnabled: boolean,
  threadListSettledShelfExpanded: boolean,
  threadListSnoozedShelfExpanded: boolean,
  threadListStatusFilter: oneOf("all", "attention", "working", "done"),
  preferredNamesByUserId: names,
  recentTools: (value) => (Array.isArray(value) ? sanitizeRecentTools(value) : undefined)
}

/** Keeps of a stored record what today's app understands. */
export const sanitizePreferences = (record: Readonly<Record<string, unknown>>): MobilePreferences => {
  const kept: Record<string, unknown> = {}
  for (const [field, read] of Object.entries(FIELDS)) {
    const value = Object.hasOwn(record, field) ? read(record[field]) : undefined
    if (value !== undefined) kept[field] = value
  }
  return kept
}
