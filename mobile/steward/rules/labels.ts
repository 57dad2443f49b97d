const TIERS: Readonly<Record<string, string>> = {
  auto: "自动办理",
  instruct: "听指令办",
  ask: "办前先问",
  human_only: "仅本人办"
}

const PATROLS: Readonly<Record<string, string>> = {
  week_start: "本周安排",
  week_end: "本周小结",
  month_start: "月初盘点",
  month_end: "月末对账",
  manual: "手动盘点"
}

/** The label for a name that a computer has sent. Undefined also for names like "constructor", which every object has. */
export const labelIn = (
  labels: Readonly<Record<string, string>>,
  name: string | null | undefined
): string | undefined => (name != null && Object.hasOwn(labels, name) ? labels[name] : undefined)

/** The label, or else the name itself if it is Chinese. Null for a name that only programs know. */
export const spokenLabel = (labels: Readonly<Record<string, string>>, name: string): string | null =>
  labelIn(labels, name) ?? (/[\u4E00-\u9FFF]/.test(name) ? name : null)

const RECURRING_FREQUENCY_LABELS: Readonly<Record<string, string>> = {
  daily: "每天",
  weekly: "每周",
  monthly: "每月"
}

export const recurringFrequencyLabel = (frequency: string): string | null =>
  spokenLabel(RECURRING_FREQUENCY_LABELS, frequency)

/** Whether a scheduled task runs by itself, or the lawyer is only reminded of it. */
export const executionLabel = (mode: string): string | null => {
  if (mode === "agent") return "自动执行"
  return mode === "" || /^(?:remind|notif)/i.test(mode) ? "仅提醒" : spokenLabel({}, mode)
}

/** How freely the steward may act. */
export const autonomyTierLabel = (tier: string): string | null => spokenLabel(TIERS, tier)

/** Why the steward went through the cases: most days, because it is morning. */
export const patrolTriggerLabel = (trigger: string | null | undefined): string =>
  labelIn(PATROLS, trigger) ?? "早间盘点"

export const stageDisplayLabel = (stage: string): string => (stage === "收案脱敏" ? "收案归档" : stage)

export const STEWARD_NAME = "律师助理"

export const assistantDisplayName = (preferredName?: string | null): string => {
  const name = preferredName?.trim() ?? ""
  return name === "" ? STEWARD_NAME : `${name}的${STEWARD_NAME}`
}
