import type { CardKind, CardReading } from "../cardView"
import { autonomyTierLabel, spokenLabel } from "../labels"
import { joined, proseOf, saidIn, textOf, wordsOf } from "../payload"
import { doneTile, quoteBody } from "../rows"

// Cards about the steward itself: what it remembers, may do alone, and reports.

const readMemory = ({ payload }: CardReading) => ({
  body: quoteBody(saidIn(payload)),
  receiptTile: doneTile("记忆", "ink")
})

const readAutonomy = ({ card, headline, kindTitle, payload }: CardReading) => {
  const isForAll = card.projectId == null || ["all", "global"].includes(textOf(payload["scope"]))
  const actionKind = wordsOf(payload["actionKind"])
  const action = kindTitle(actionKind) ?? spokenLabel({}, actionKind)
  const about = joined([wordsOf(payload["stage"]), action])
  const toTier = wordsOf(payload["toTier"], "auto")
  const toLabel = autonomyTierLabel(toTier)
  return {
    title: wordsOf(headline, payload["title"], payload["reason"] && about),
    autonomyFlow: {
      fromLabel: autonomyTierLabel(wordsOf(payload["fromTier"], "ask")) ?? "现在的权限",
      toLabel: toLabel ?? "其他权限",
      scope: isForAll ? ("global" as const) : ("case" as const)
    },
    isUnclear: toLabel === null || (actionKind !== "" && action === null),
    // The usual label says that the steward need not ask any more, which is true only of "auto".
    ...(toTier !== "auto" && { primaryLabel: "确认调整" }),
    note: proseOf(payload["reason"], about) || null,
    receiptTile: doneTile("授权", "ink")
  }
}

/** A dash that separates two parts of a sentence. Between two figures it means "to", as in "2024年3月——2025年6月". */
const DASH = /(?<!\d.{0,2})——|——(?!\s*\d)/

/** The headline says what was noticed and, after a dash, what that means. */
const readFinding = ({ headline, payload }: CardReading) => {
  const body = quoteBody(saidIn(payload))
  const at = headline.search(DASH)
  if (at <= 0) return { body }
  return {
    body,
    title: headline.slice(0, at).trim(),
    note: headline.slice(at + 2).trim() || null
  }
}

export const STEWARD_KINDS = {
  memory_remember: { title: "记住一条", approve: "记住", tone: "signal", read: readMemory },
  autonomy_grant: { title: "权限设置", approve: "以后直接办", read: readAutonomy },
  progress: { title: "进度" },
  receipt: { title: "办理结果" },
  deadline_warning: { title: "期限预警", tone: "danger" },
  finding: { title: "有个发现", read: readFinding },
  law_change: { title: "法条更新" },
  failure: { title: "没办成", tone: "danger" }
} as const satisfies Readonly<Record<string, CardKind>>
