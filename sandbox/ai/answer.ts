/** What a model does in the course of one request. */
export type AnswerStep =
  | { readonly do: "say"; readonly text: string; readonly isTorn?: boolean }
  | { readonly do: "think"; readonly text: string }
  | { readonly do: "call"; readonly tool: string; readonly input: object }
  | { readonly do: "wait"; readonly ms: number }
  /** The error comes within the stream, after what has been said. */
  | { readonly do: "fail"; readonly code: string }
  /** The stream stops without the line that marks its end. */
  | { readonly do: "fall silent" }

/** The value that it returns says why an answer was cut off. Otherwise the answer is complete, or waits for its calls. */
export type Answer = Generator<AnswerStep, "length" | "content_filter" | void, void>
