/** What a model does in the course of one request. */
export type AnswerStep =
  | { readonly do: "say"; readonly text: string; readonly isTorn?: boolean }
  | { readonly do: "think"; readonly text: string }
  | { readonly do: "call"; readonly tool: string; readonly input: object }
  | { readonly do: "wait"; readonly ms: number }
  /** The error comes within the stream, after what has been said. */
  | { readonly do: "fail"; readonly code: string }
  /** The stream is over, and nobody says so. */
  | { readonly do: "fall silent" }

/** Ends with the reason where the answer was cut off; one with calls ends by itself with those. */
export type Answer = Generator<AnswerStep, "length" | "content_filter" | void, void>
