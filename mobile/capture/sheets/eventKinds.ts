/** In the order in which they are offered. */
export const EVENT_KINDS = [
  { value: "hearing", label: "开庭" },
  { value: "deadline", label: "期限" },
  { value: "meeting", label: "会议" },
  { value: "errand", label: "事务" },
  { value: "other", label: "其他" }
] as const

export type EventKind = (typeof EVENT_KINDS)[number]["value"]
