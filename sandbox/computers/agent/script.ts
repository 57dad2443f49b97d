import type { VeskoraMessageMeta } from "@quarnix/contracts/orchestration/messageMeta"
import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import type { ProviderRequestKind } from "@quarnix/contracts/orchestration/turnInputs"
import type { UserInputQuestion } from "@quarnix/contracts/providers/runtimeItems"
import type { Tool } from "./tools.ts"

/** What the user asked, and where. */
export interface Question {
  readonly text: string
  readonly caseTitle: string
  /** What the computer knows at once about the question. */
  readonly shortAnswer: string
  readonly attachments: ReadonlyArray<string>
}

/** What an agent does in the course of a turn, one after the other. */
export type Step =
  | {
      readonly do: "say"
      readonly text: string
      /** What the text rests on, what it has made, and what it took. Clients hear of it at the end. */
      readonly meta?: VeskoraMessageMeta
      /** Characters of the text that arrive together before the rest comes piece by piece. */
      readonly atOnce?: number
    }
  | { readonly do: "use"; readonly tool: Tool; readonly result: string }
  /** Writes into the work log as other programs do. */
  | {
      readonly do: "report"
      readonly activity: Pick<OrchestrationThreadActivity, "tone" | "kind" | "summary" | "payload">
    }
  /** The step's outcome is whether the user allowed it. */
  | {
      readonly do: "ask-leave"
      readonly tool: Tool
      readonly kind: ProviderRequestKind
      readonly detail: string
      readonly risk: "low" | "medium" | "high"
    }
  /** The same, as programs ask that bring no choices and say nothing of themselves. */
  | { readonly do: "ask-plainly"; readonly kind: ProviderRequestKind; readonly detail: string }
  /** Asks the request that is open for something else, a moment later. */
  | { readonly do: "ask-anew"; readonly detail: string }
  /** The step's outcome are the answers by question; none where the user closed the request. */
  | {
      readonly do: "ask"
      readonly reason: string
      readonly questions: ReadonlyArray<typeof UserInputQuestion.Encoded>
    }
  /** The step's outcome are those of all. */
  | { readonly do: "at-once"; readonly steps: ReadonlyArray<Step> }
  /** Leaves a new file in the case's folder. The step's outcome is a `WrittenFile`. */
  | { readonly do: "write"; readonly title: string; readonly text: string }
  /** Enters a date of the conversation's case into the calendar. */
  | { readonly do: "enter-date"; readonly title: string; readonly date: string; readonly time: string }
  | { readonly do: "propose"; readonly plan: string }
  | { readonly do: "fail"; readonly message: string }

export interface WrittenFile {
  /** In the case's folder. */
  readonly place: string
  /** From the root, as the computer's system writes it. */
  readonly path: string
}

/** Each step's outcome comes back as the value of its `yield`. */
export type Script = Generator<Step, void, unknown>
