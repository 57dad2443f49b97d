import type { VeskoraMessageMeta } from "@quarnix/contracts/orchestration/messageMeta"
import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import type { VeskoraWorkbenchEvent } from "@quarnix/contracts/product/workbenchMethods"
import { workingDay } from "./officeHours.ts"

export const DAY_MS = 86_400_000

export interface PracticeDate {
  readonly kind: "hearing" | "deadline" | "meeting" | "errand"
  readonly title: string
  readonly day: number | "next sitting"
  readonly time?: string
  /** Where it takes place. If nothing is named, that is the court. */
  readonly place?: string
}

/** An entry of the calendar as the wire has it, without the fields that are filled in from its case. */
export type CalendarEntry = Omit<VeskoraWorkbenchEvent, "eventId" | "key" | "projectId" | "projectTitle">

/**
 * Days are counted from the one on which the computer was first used. In every text, {n} stands for the date n days
 * from it. What is ahead never falls on a day off.
 */
export interface PracticeCase {
  /** The id of the case, and the name of its folder. The ids of its conversations begin with it. */
  readonly key: string
  readonly title: string
  /** 案由 */
  readonly cause: string
  readonly stage: string
  readonly emoji: string
  readonly client: string
  readonly opponent: string
  readonly court: string
  readonly openedDaysAgo: number
  /** What stands in the calendar. */
  readonly dates?: ReadonlyArray<PracticeDate>
  /** Further entries of the calendar, on whichever day. */
  readonly calendar?: (now: number) => ReadonlyArray<CalendarEntry>
  /** Changes the page on the case that the computer would usually make. */
  readonly overview?: (usual: SentOverview) => SentOverview
  /** What is left to do, with the day by which it has to be done. */
  readonly toDo?: ReadonlyArray<{ readonly title: string; readonly day: number | null }>
  /** Texts by their paths in the case's folder. */
  readonly files: Readonly<Record<string, string>>
  /** The paths of scanned pages. */
  readonly scans?: ReadonlyArray<string>
  /** Files that lie ready in this folder here, by the paths that they get in the case. */
  readonly copies?: Readonly<Record<string, string>>
  /** Contracts of which no item could be reviewed. */
  readonly reviewedInVain?: ReadonlyArray<string>
  /** A folder with a short text for each of so many days. */
  readonly siteDiary?: { readonly folder: string; readonly days: number }
  /** The path of a chat with thousands of messages. */
  readonly chat?: string
  readonly conversations: ReadonlyArray<PastConversation>
}

export type SentOverview = Omit<VeskoraCaseOverview, "generatedAt">

export interface PastConversation {
  readonly title: string
  /** Where the user has put the conversation since. */
  readonly put?: "pinned" | "settled" | "snoozed" | "archived"
  readonly turns: ReadonlyArray<PastTurn>
}

export interface PastTurn {
  readonly daysAgo: number
  readonly ask: string
  readonly answer: string
  /** A scanned page of the case that the user sent along. */
  readonly photo?: string
  /** The file that the agent read first. */
  readonly read?: string
  /** Hours that the question waited on the phone before the computer got it. */
  readonly waited?: number
  /** What else the agent did before it answered. */
  readonly steps?: ReadonlyArray<PastStep>
  /** What the answer rests on, and what it has made. */
  readonly meta?: VeskoraMessageMeta
  /** How the turn ended, if not by itself. */
  readonly brokenOff?: "error" | "interrupted" | "stopped"
}

export type PastStep = Pick<OrchestrationThreadActivity, "kind" | "payload" | "summary" | "tone">

const chineseDate = (at: number) => {
  const date = new Date(at)
  return `${date.getFullYear()}年${date.getMonth() + 1}月${date.getDate()}日`
}

/** The day that lies so many days from `today`. If it is still ahead, it is never a day off. */
export const dayFrom = (today: number, days: number): number =>
  days > 0 ? workingDay(today, days) : today + days * DAY_MS

/** Puts the dates into a text that counts them from the day of the first start. */
export const datedFrom = (today: number) => (text: string) =>
  text.replace(/\{(-?\d+)\}/g, (_, days: string) => chineseDate(dayFrom(today, Number(days))))
