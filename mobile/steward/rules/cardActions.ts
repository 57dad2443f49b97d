import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"

/** Which decisions a computer accepts from a phone. */
export interface AssistantActionPolicy {
  readonly actions: boolean
  readonly approveKinds: ReadonlyArray<string>
  readonly undoKinds: ReadonlyArray<string>
}

export const assistantActionPolicy = (
  snapshot: VeskoraAssistantSnapshot | null,
  actions: boolean
): AssistantActionPolicy => ({
  actions: actions && snapshot?.mobileActions !== undefined,
  approveKinds: snapshot?.mobileActions?.approveKinds ?? [],
  undoKinds: snapshot?.mobileActions?.undoKinds ?? []
})

export interface AssistantCardActions {
  readonly approve: boolean
  /** True if the card can be put off or declined. */
  readonly defer: boolean
  readonly retry: boolean
  readonly undo: boolean
  /** True if the lawyer can only copy the text, and sends it herself. */
  readonly copyOnly: boolean
}

/** Mails, web pages and programs of the computer: allowed only there, where the lawyer sees what happens. */
const ONLY_AT_THE_COMPUTER = new Set(["mail_send", "browser_act", "local_fs_trash", "computer_act"])

export const assistantCardActions = (
  { class: cardClass, kind, result, status, version }: VeskoraAssistantCard,
  policy: AssistantActionPolicy
): AssistantCardActions => {
  const { approveKinds, undoKinds } = policy
  const actions = policy.actions && version !== undefined
  const isHere = actions && !ONLY_AT_THE_COMPUTER.has(kind)
  const isProposal = cardClass === "confirm"
  const defer = actions && isProposal && status === "pending"
  const approve = defer && isHere && approveKinds.includes(kind)
  return {
    approve,
    defer,
    retry: isHere && isProposal && status === "failed" && approveKinds.includes(kind),
    undo: isHere && status === "done" && result?.canUndo === true && undoKinds.includes(kind),
    copyOnly: !approve && kind === "outbound_message" && status === "pending"
  }
}
