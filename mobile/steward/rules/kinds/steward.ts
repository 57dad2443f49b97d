import type { CardKind, CardReading } from "../cardView"
import { autonomyTierLabel } from "../labels"
import { joined, textOf } from "../payload"
import { doneTile, quoteBody } from "../rows"

// What the steward learns, may do by itself, and reports.

const readMemory = ({ headline, payload }: CardReading) => ({
  title: textOf(headline, payload["title"]),
  body: quoteBody(textOf(payload["detail"])),
  receiptTile: doneTile("记忆", "ink")
})

const readAutonomy = ({ card, kindTitle, payload }: CardReading) => {
  const isForAll = card.projectId == null || ["all", "global"].includes(textOf(payload["scope"]))
  const about = joined([textOf(payload["stage"]), kindTitle(textOf(payload["actionKind"]))])
  return {
    autonomyFlow: {
      fromLabel: autonomyTierLabel(textOf(payload["fromTier"], "ask")),
      toLabel: autonomyTierLabel(textOf(payload["toTier"], "auto")),
      scope: isForAll ? ("global" as const) : ("case" as const)
    },
    note: textOf(payload["reason"], about) || null,
    receiptTile: doneTile("授权", "ink")
  }
}

const DASH = "——"

/** One sentence that says what was noticed, and after a dash what that means. */
const readFinding = ({ headline }: CardReading) => {
  const at = headline.indexOf(DASH)
  if (at <= 0) return {}
  return { title: headline.slice(0, at).trim(), note: headline.slice(at + DASH.length).trim() || null }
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
