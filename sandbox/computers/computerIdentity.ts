import type {
  ExecutionEnvironmentCapabilities,
  ExecutionEnvironmentPlatform
} from "@quarnix/contracts/environment/environmentDescriptor"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import type { answerTo } from "./agent/answers.ts"
import type { Capability } from "./computerFeature.ts"
import { ARCHIVE_CASES } from "./practice/archiveCases.ts"
import { HOME_CASES } from "./practice/homeCases.ts"
import { largePractice, type PracticeSize } from "./practice/largePractice.ts"
import { OFFICE_CASES } from "./practice/officeCases.ts"
import type { PracticeCase } from "./practice/practiceCase.ts"
import { UNTIDY_COMPUTERS } from "./practice/untidy/untidyComputers.ts"

/** What makes one computer differ from another. */
export interface ComputerKind {
  /** Names its data in the store, and for tests. Clients know it by its environment id. */
  readonly key: string
  readonly label: string
  readonly platform: ExecutionEnvironmentPlatform
  readonly serverVersion: string
  /** All that there are, where this is left out. */
  readonly capabilities?: ReadonlyArray<Capability>
  /** What it can do in an earlier version than a computer of today. */
  readonly earlier?: Partial<ExecutionEnvironmentCapabilities>
  /** Older servers send whole threads, and do not mark the end of what a client missed. */
  readonly marksAndPages: boolean
  /**
   * Whether the computer notes when it heard a question. Others only note when the question was asked, by the phone's
   * clock.
   */
  readonly notesHearing: boolean
  readonly cases: ReadonlyArray<PracticeCase>
  /** What its agent does about a message, where that is not the usual. */
  readonly answerTo?: typeof answerTo
  /** What its agent can think with, by the models' names on the wire, where that is not all. */
  readonly models?: ReadonlyArray<string>
  /** The fees of its cases are kept on another computer. */
  readonly keepsNoFees?: boolean
  /** What its steward has said and brought so far, where that is not the usual. */
  readonly steward?: (now: number) => Partial<VeskoraAssistantSnapshot>
}

export const OFFICE_COMPUTER: ComputerKind = {
  key: "office",
  label: "办公室电脑",
  platform: { os: "windows", arch: "x64", machine: "desktop" },
  serverVersion: "2.6.0",
  marksAndPages: true,
  notesHearing: true,
  cases: OFFICE_CASES
}

export const HOME_COMPUTER: ComputerKind = {
  key: "home",
  label: "家里的旧电脑",
  platform: { os: "darwin", arch: "x64", machine: "laptop" },
  serverVersion: "1.9.3",
  capabilities: [
    "veskoraCase",
    "veskoraAssistant",
    "attachmentUploads",
    "fileAttachments",
    "threadSettlement",
    "threadSnooze",
    "threadPinning",
    "threadAutoSettlement"
  ],
  earlier: { veskoraConversationSync: { version: 1 } },
  marksAndPages: false,
  notesHearing: false,
  cases: HOME_CASES
}

const ARCHIVE_COMPUTER: ComputerKind = {
  key: "archive",
  label: "档案室的老电脑",
  platform: { os: "linux", arch: "x64", machine: "linux" },
  serverVersion: "1.2.0",
  capabilities: [],
  marksAndPages: false,
  notesHearing: false,
  cases: ARCHIVE_CASES
}

/** As good as the office's, and with some of its cases. */
const TRAVEL_COMPUTER: ComputerKind = {
  key: "travel",
  label: "出差的笔记本",
  platform: { os: "darwin", arch: "arm64", machine: "laptop" },
  serverVersion: "2.6.0",
  marksAndPages: true,
  notesHearing: true,
  cases: OFFICE_CASES.slice(0, 2)
}

/** In the order in which a sandbox starts them. */
export const COMPUTER_KINDS = [OFFICE_COMPUTER, HOME_COMPUTER, ARCHIVE_COMPUTER, TRAVEL_COMPUTER] as const

/** Which computers there are, and how much is on them. */
export interface Practice extends PracticeSize {
  /** Whether the two of an untidy office are there, too. */
  readonly untidy?: boolean
}

/** The first `count`. The office has as many cases and conversations as are asked for. */
export const computerKinds = (count: number, practice: Practice): ReadonlyArray<ComputerKind> => {
  const [office, ...others] = COMPUTER_KINDS
  const usual = [{ ...office, cases: largePractice(office.cases, practice) }, ...others].slice(0, count)
  return practice.untidy === true ? [...usual, ...UNTIDY_COMPUTERS] : usual
}
