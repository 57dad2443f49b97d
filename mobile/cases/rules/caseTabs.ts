/** The tabs that a link may ask for. If a computer keeps overviews, these contain the schedule. */
const CASE_DETAIL_TABS = ["overview", "schedule", "files", "threads"] as const
export type CaseDetailTab = (typeof CASE_DETAIL_TABS)[number]

export const parseCaseDetailTab = (value: string | null): CaseDetailTab =>
  CASE_DETAIL_TABS.find((tab) => tab === value) ?? "overview"
