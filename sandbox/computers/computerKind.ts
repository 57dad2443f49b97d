import type {
  ExecutionEnvironmentCapabilities,
  ExecutionEnvironmentPlatform
} from "@quarnix/contracts/environment/environmentDescriptor"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import type { Question, Script } from "./agent/script.ts"
import type { PracticeCase } from "./practice/practiceCase.ts"

export type Capability = keyof ExecutionEnvironmentCapabilities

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
  readonly answerTo?: (question: Question, mode: "default" | "plan") => Script
  /** What its agent can think with, by the models' names on the wire, where that is not all. */
  readonly models?: ReadonlyArray<string>
  /** The fees of its cases are kept on another computer. */
  readonly keepsNoFees?: boolean
  /** What its steward has said and brought so far, where that is not the usual. */
  readonly steward?: (now: number) => Partial<VeskoraAssistantSnapshot>
}
