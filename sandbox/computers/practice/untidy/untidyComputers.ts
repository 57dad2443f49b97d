import type { ComputerKind } from "../../computerKind.ts"
import { DESK_CASES } from "./deskCases.ts"
import { deskSteward } from "./deskSteward.ts"
import { LAPTOP_CASES } from "./laptopCases.ts"
import { sayAgain } from "./sayAgain.ts"

/** A computer is named after its owner, who has two. */
const OF_ONE_NAME = {
  label: "张律师的MacBook Pro",
  platform: { os: "darwin", arch: "arm64", machine: "laptop" },
  serverVersion: "2.6.0",
  marksAndPages: true,
  notesHearing: false,
  answerTo: sayAgain
} as const

/** The one in the office, and the one at home, which alone knows of fees and lacks a model. */
export const UNTIDY_COMPUTERS: ReadonlyArray<ComputerKind> = [
  { ...OF_ONE_NAME, key: "untidy-desk", cases: DESK_CASES, keepsNoFees: true, steward: deskSteward },
  { ...OF_ONE_NAME, key: "untidy-laptop", cases: LAPTOP_CASES, models: ["wulan-pro"] }
]
