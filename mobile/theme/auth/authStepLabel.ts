/** "number" is a step of an instruction, which is neither open nor done. */
export type AuthStepState = "done" | "active" | "pending" | "number"

const SPOKEN: Partial<Readonly<Record<AuthStepState, string>>> = { done: "已完成", active: "进行中" }

/** The text that a screen reader says for the whole row. */
export const authStepLabel = (step: {
  readonly title: string
  readonly detail?: string | undefined
  readonly trailing?: string | undefined
  readonly state: AuthStepState
}): string => [step.title, step.detail, SPOKEN[step.state], step.trailing].filter(Boolean).join("，")
