import type { ComputerKind } from "./computerKind.ts"
import { ARCHIVE_CASES } from "./practice/archiveCases.ts"
import { HOME_CASES } from "./practice/homeCases.ts"
import { largePractice, type PracticeSize } from "./practice/largePractice.ts"
import { OFFICE_CASES } from "./practice/officeCases.ts"
import { UNTIDY_COMPUTERS } from "./practice/untidy/untidyComputers.ts"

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
