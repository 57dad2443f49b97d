import { BEING_CONNECTED } from "@quarnix/client-runtime/connection/presentation"
import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { ownTitle } from "../../connection/caseNames"
import { caseBadge } from "../../docket/caseKindBadge"
import { caseEntryKey } from "../../docket/caseListEntries"
import type { DecoratedCaseEntry } from "../../docket/decorateCaseEntries"
import { relativeTime } from "../../theme/time/relativeTime"

// What is shown wherever a case is chosen.

export interface CaseChoice extends Pick<
  DecoratedCaseEntry,
  "absence" | "environmentId" | "environmentLabel" | "isComing" | "offline" | "parts" | "projectId" | "title"
> {
  /** One character for its kind. Null for what a computer keeps outside of any case. */
  readonly badge: string | null
  /** Tells cases of one name apart. */
  readonly detail: string
}

const joined = (...parts: ReadonlyArray<string | false | null | undefined>): string =>
  parts
    .map((part) => part && part.trim())
    .filter(Boolean)
    .join(" · ")

/** `entries` come with the latest activity first, and so do the choices. */
export const caseChoices = (
  entries: ReadonlyArray<DecoratedCaseEntry>,
  register: ReadonlyMap<string, VeskoraCaseListEntry>,
  now: number
): ReadonlyArray<CaseChoice> =>
  entries.map((entry, place) => {
    const { absence, environmentId, environmentLabel, isComing } = entry
    const { latestActivityAt, offline, parts, projectId, title } = entry
    const known = register.get(caseEntryKey(entry))
    return {
      environmentId,
      environmentLabel,
      offline,
      ...(isComing && { isComing }),
      ...(absence !== undefined && { absence }),
      projectId,
      title,
      ...(parts && { parts }),
      badge: caseBadge(ownTitle(entry), known?.causeOfAction),
      detail: joined(
        parts?.place,
        joined(known?.causeOfAction, known?.instanceLabel) || known?.stage.label,
        latestActivityAt === null ? "还没有会话" : `最近 ${relativeTime(latestActivityAt, now)}`,
        latestActivityAt !== null && place === 0 && "最近活跃"
      )
    }
  })

export type PickerLine =
  | { readonly kind: "computer"; readonly key: string; readonly title: string }
  | {
      readonly kind: "case"
      readonly key: string
      readonly choice: CaseChoice
      /** True if the case's computer is away while others are connected. */
      readonly isDimmed: boolean
    }

interface ProjectPickerGroup {
  /** The line that names the computer. Null if the cases stand without headings. */
  readonly heading: PickerLine | null
  readonly rows: ReadonlyArray<Extract<PickerLine, { readonly kind: "case" }>>
}

/** The order of the cases in an open list. */
export interface ListOrder {
  /** The keys of the cases, from the first one to the last. */
  readonly keys: ReadonlySet<string>
  /** Whether each computer has a heading above its cases. */
  readonly hasHeadings: boolean
}

export const NOTHING_LISTED: ListOrder = { keys: new Set(), hasHeadings: false }

const isAway = ({ isComing, offline }: CaseChoice): boolean => offline && !isComing

/**
 * At first, computers that are there come before those that are away. They have headings if there are several, or if the only one
 * is away. After that, each case stays where it is and new ones come last: if a case moved because an agent is working in it, or
 * because a computer fell asleep, the user's finger would come down on the wrong client.
 */
export const orderOfList = (
  before: ListOrder,
  choices: ReadonlyArray<CaseChoice>,
  /** Without a network the state of the computers is unknown, so none is shown as away. */
  isPhoneOffline = false
): ListOrder => {
  const added = choices
    .filter((choice) => !before.keys.has(caseEntryKey(choice)))
    .toSorted((a, b) => Number(a.offline) - Number(b.offline))
  if (added.length === 0) return before
  // Each computer's cases follow each other. Otherwise another computer could come first once a case is deleted.
  const inOrder = [...Map.groupBy(added, ({ environmentId }) => environmentId).values()].flat()
  return {
    keys: new Set([...before.keys, ...inOrder.map(caseEntryKey)]),
    hasHeadings:
      before.hasHeadings ||
      new Set(choices.map(({ environmentId }) => environmentId)).size > 1 ||
      (before.keys.size === 0 && !isPhoneOffline && choices.every(isAway))
  }
}

/** Groups the cases by computer. */
export const buildProjectPickerGroups = (
  choices: ReadonlyArray<CaseChoice>,
  { hasHeadings, keys }: ListOrder,
  isPhoneOffline = false
): ReadonlyArray<ProjectPickerGroup> => {
  const byKey = new Map(choices.map((choice) => [caseEntryKey(choice), choice]))
  const inOrder = [...keys].flatMap((key) => byKey.get(key) ?? [])
  const isAnyoneThere = choices.some(({ offline }) => !offline)
  return [...Map.groupBy(inOrder, ({ environmentId }) => environmentId).values()].map((own) => {
    const { absence = "离线", environmentId, environmentLabel, isComing } = own[0]!
    const state = isAway(own[0]!) ? absence : isComing ? BEING_CONNECTED : "在线"
    const title = isPhoneOffline ? environmentLabel : `${environmentLabel} · ${state}`
    return {
      heading: hasHeadings ? { kind: "computer", key: environmentId, title } : null,
      rows: own
        .toSorted((a, b) => Number(a.badge !== null) - Number(b.badge !== null))
        .map((choice) => ({
          kind: "case",
          key: caseEntryKey(choice),
          choice,
          isDimmed: isAway(choice) && isAnyoneThere
        }))
    }
  })
}

/** The lines that a search finds. They keep their order. */
export const foundLines = (
  computers: ReadonlyArray<ProjectPickerGroup>,
  isFound: (choice: CaseChoice) => boolean
): ReadonlyArray<PickerLine> =>
  computers.flatMap(({ heading, rows }) => {
    const found = rows.filter(({ choice }) => isFound(choice))
    return heading === null || found.length === 0 ? found : [heading, ...found]
  })
