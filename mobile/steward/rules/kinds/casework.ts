import { fieldsOf, type JsonObject } from "@quarnix/shared/jsonFields"
import { formatAssistantClock } from "../assistantTime"
import type { CardKind, CardReading, CaseCandidate } from "../cardView"
import { labelIn } from "../labels"
import { entriesOf, textOf, textsOf } from "../payload"
import { countTile, doneTile, quoteBody, row, rowsBody } from "../rows"

// What changes a case or its file.

const candidatesOf = (payload: JsonObject): ReadonlyArray<CaseCandidate> =>
  entriesOf(payload["candidates"]).flatMap((entry) => {
    const [projectId, title] = [textOf(entry["projectId"]), textOf(entry["title"])]
    const reason = textOf(entry["reason"]) || null
    return projectId === "" || title === "" ? [] : [{ projectId, title, reason }]
  })

const readFacts = ({ payload }: CardReading) => {
  const facts = entriesOf(payload["facts"]).flatMap((entry, position) => {
    const [label, value] = [textOf(entry["label"]), textOf(entry["value"])]
    if (label === "" && value === "") return []
    const id = textOf(entry["id"], `f-${position}`)
    return [{ id, label: textOf(label, "要素"), value, accepted: entry["accepted"] !== false }]
  })
  return { facts, receiptTile: countTile("档案", facts.length, "blue") }
}

const DOCUMENTS = {
  court_summons: "开庭传票",
  judgment_or_award: "判决 / 裁决",
  bank_receipt: "银行回单",
  opposing_brief: "对方文书",
  contract_or_evidence: "新进材料"
}

const readTriage = ({ headline, payload }: CardReading) => {
  const actions = entriesOf(payload["actions"])
  return {
    triage: {
      fileName: textOf(payload["fileName"], fieldsOf(payload["file"])["name"], headline),
      docKindLabel: labelIn(DOCUMENTS, textOf(payload["docKind"])) ?? null,
      summary: textOf(payload["summary"]) || null,
      detectedProjectId: textOf(payload["detectedProjectId"]) || null,
      candidates: candidatesOf(payload),
      actions: actions.flatMap((entry, position) => {
        const label = textOf(entry["label"], entry["title"])
        if (label === "") return []
        const id = textOf(entry["id"], `act-${position}`)
        return [{ id, label, detail: textOf(entry["detail"]) || null, selected: entry["selected"] !== false }]
      })
    },
    receiptTile: countTile("材料", actions.length, "blue")
  }
}

const readIntake = ({ payload }: CardReading) => {
  const conflictHits = entriesOf(payload["hits"]).flatMap((entry) => {
    const name = textOf(entry["name"], entry["party"], entry["title"])
    return name === ""
      ? []
      : [{ name, role: textOf(entry["note"], entry["role"], entry["reason"], "关联方命中") }]
  })
  const isHit = conflictHits.length > 0
  return {
    body: rowsBody([
      ...row("委托人", textOf(payload["client"])),
      ...row("相对方", textOf(textsOf(payload["counterparties"]).join("、"), payload["opponent"])),
      ...row("案由", textOf(payload["subject"], payload["causeOfAction"]))
    ]),
    conflictHits,
    ...(isHit && { badgeTone: "danger" as const }),
    receiptTile: { unit: "冲突", value: `${conflictHits.length}`, tone: isHit ? "redline" : "blue" } as const
  }
}

const readGap = ({ headline, payload }: CardReading) => ({
  title: textOf(headline, fieldsOf(payload["task"])["title"], payload["claim"]),
  body: quoteBody(textOf(payload["missing"])),
  receiptTile: doneTile("补证", "blue")
})

const readNote = ({ caseBadge, now, payload }: CardReading) => {
  const recorded = formatAssistantClock(textOf(payload["recordedAt"]), now)
  return {
    headerNote: recorded === null ? "手机上记的" : `手机上记的 · ${recorded}`,
    body: quoteBody(textOf(payload["text"])),
    noteFile: {
      label: payload["candidateSource"] === "match" ? "可能是" : "最近在办",
      candidates: candidatesOf(payload).map((candidate) => ({
        ...candidate,
        badge: caseBadge(candidate.projectId, candidate.title)
      })),
      selectedProjectId: textOf(payload["selectedProjectId"]) || null
    },
    receiptTile: doneTile("随记", "blue")
  }
}

const ROLES = {
  evidence_analyst: "证据分析",
  drafter: "文书起草",
  legal_researcher: "法律研究",
  trial_support: "庭审支持",
  reviewer: "质量复核",
  case_steward: "案件管家"
}

const readHandoff = ({ payload }: CardReading) => {
  const role = textOf(payload["roleId"], payload["role"])
  return {
    body: rowsBody([
      ...row("专业岗", labelIn(ROLES, role) ?? role),
      ...row("任务", textOf(payload["taskTitle"], payload["title"]))
    ]),
    note: textOf(payload["instruction"]) || null,
    receiptTile: doneTile("转交", "blue")
  }
}

export const CASEWORK_KINDS = {
  case_facts: { title: "案情要素", approve: "写入档案", read: readFacts },
  file_triage: { title: "新收材料整理", approve: "确认办理", tone: "signal", read: readTriage },
  conflict_intake: { title: "利冲与建案", approve: "建案", read: readIntake },
  evidence_gap: { title: "补证", approve: "建待办", tone: "signal", read: readGap },
  note_file: { title: "随记", approve: "归进去", tone: "signal", read: readNote },
  material_ingest: { title: "材料归卷", approve: "归入案卷" },
  doc_insert: { title: "写入文书", approve: "批准入卷" },
  specialist_handoff: { title: "转交专业协助", approve: "确认转交", read: readHandoff }
} as const satisfies Readonly<Record<string, CardKind>>
