import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"

/** What a conversation needs or does, as lists show it. */
export type ThreadListV2Status = "approval" | "input" | "working" | "failed" | "ready"

export const resolveConversationStatus = ({
  hasPendingApprovals,
  hasPendingUserInput,
  session
}: ScopedThreadShell): ThreadListV2Status => {
  if (hasPendingApprovals) return "approval"
  if (hasPendingUserInput) return "input"
  if (session?.status === "running" || session?.status === "starting") return "working"
  return session?.status === "error" ? "failed" : "ready"
}

export const CONVERSATION_STATUS_LABEL: Readonly<Record<ThreadListV2Status, string | null>> = {
  approval: "等你处理",
  input: "等你处理",
  working: "运行中",
  failed: "失败",
  ready: null
}

/** When the user last said something, else when anything last happened. */
export const activityTime = ({ createdAt, latestUserMessageAt, updatedAt }: ScopedThreadShell): string =>
  latestUserMessageAt ?? updatedAt ?? createdAt
