import { withUnit } from "@quarnix/contracts/readableText"
import { isYuan } from "@quarnix/shared/isYuan"
import { fieldsOf, type JsonObject } from "@quarnix/shared/jsonFields"
import { formatAssistantClock } from "../assistantTime"
import type { CardDetails, CardKind, CardReading, CaseCandidate } from "../cardView"
import { spokenLabel } from "../labels"
import {
  entriesOf,
  isNo,
  conflictsIn,
  joined,
  listOf,
  missingNote,
  proseOf,
  saysNoConflict,
  textOf,
  wordsOf
} from "../payload"
import { countTile, doneTile, quoteBody, row, rowsBody } from "../rows"

// Cards that change a case or its file.

const candidatesOf = ({
  nameCase,
  payload
}: Pick<CardReading, "nameCase" | "payload">): ReadonlyArray<CaseCandidate> =>
  entriesOf(payload["candidates"]).flatMap((entry) => {
    const [projectId, title] = [textOf(entry["projectId"]), wordsOf(entry["title"])]
    const reason = wordsOf(entry["reason"]) || null
    return projectId === "" || title === "" ? [] : [{ projectId, title: nameCase(projectId, title), reason }]
  })

const valueOf = (value: unknown): string =>
  typeof value === "boolean" ? (value ? "是" : "否") : wordsOf(value)

/** Cases that are named without an id can't be offered as buttons. The lawyer finds them in the list of all cases. */
const namedCases = (payload: JsonObject): string | null => {
  const names = listOf(payload["candidates"]).flatMap((entry) =>
    textOf(fieldsOf(entry)["projectId"]) === "" ? wordsOf(entry) || [] : []
  )
  return names.length === 0 ? null : `也可能是${names.join("、")}，请在案件列表里选。`
}

/** A fact without a readable value can't be ticked. The note names it. */
const readFacts = ({ payload }: CardReading) => {
  const facts: Array<CardDetails["facts"][number]> = []
  const unread: Array<string> = []
  listOf(payload["facts"]).forEach((entry, position) => {
    const { accepted, currency, id, label, name, title, unit, value } = fieldsOf(entry)
    const money = wordsOf(currency)
    const said = withUnit(
      valueOf(typeof entry === "object" ? value : entry),
      wordsOf(unit) + (isYuan(money) ? "" : money)
    )
    const about = wordsOf(label, name, title)
    if (said === "") unread.push(about || wordsOf(entry))
    else {
      const isProposed = !isNo(accepted)
      facts.push({
        id: textOf(id, `f-${position}`),
        label: about || "要素",
        value: said,
        accepted: isProposed
      })
    }
  })
  const missing = joined(unread, "、")
  return {
    facts,
    isUnclear: facts.length === 0,
    note: missing === "" ? null : `没有读出内容：${missing}。请到电脑上核对。`,
    receiptTile: countTile("档案", facts.length, "blue")
  }
}

const DOCUMENTS = {
  court_summons: "开庭传票",
  judgment_or_award: "判决 / 裁决",
  bank_receipt: "银行回单",
  opposing_brief: "对方文书",
  contract_or_evidence: "新进材料"
}

const readTriage = (reading: CardReading) => {
  const { headline, payload } = reading
  const actions = listOf(payload["actions"]).flatMap((entry, position) => {
    const fields = fieldsOf(entry)
    const label = wordsOf(fields["label"], fields["title"], entry)
    const detail = wordsOf(fields["detail"])
    if (label === "") return []
    return [
      {
        id: textOf(fields["id"], `act-${position}`),
        label,
        detail: detail === label ? null : detail || null,
        selected: !isNo(fields["selected"])
      }
    ]
  })
  return {
    triage: {
      fileName: wordsOf(payload["fileName"], fieldsOf(payload["file"])["name"], headline),
      docKindLabel: spokenLabel(DOCUMENTS, textOf(payload["docKind"])),
      summary: proseOf(payload["summary"]) || null,
      detectedProjectId: textOf(payload["detectedProjectId"]) || null,
      candidates: candidatesOf(reading),
      actions
    },
    isUnclear: actions.length === 0,
    note: joined([missingNote(payload["actions"], actions.length, "步"), namedCases(payload)], "\n") || null,
    receiptTile: countTile("材料", actions.length, "blue")
  }
}

const readIntake = ({ payload }: CardReading) => {
  const conflicts = conflictsIn(payload)
  const conflictHits = (conflicts ?? []).flatMap(({ fields, text }) => {
    const said = [fields["note"], fields["role"], fields["reason"], fields["result"]]
    // A party may be listed only to say that no conflict was found.
    if (said.some((each) => saysNoConflict(wordsOf(each)))) return []
    const role = wordsOf(...said)
    return [{ name: text, role: role === "" || text.includes(role) ? "关联方命中" : role }]
  })
  const isHit = conflictHits.length > 0
  return {
    body: rowsBody([
      ...row("委托人", wordsOf(payload["client"])),
      ...row("相对方", wordsOf(payload["counterparties"], payload["opponent"])),
      ...row("案由", wordsOf(payload["subject"], payload["causeOfAction"]))
    ]),
    conflictHits,
    ...(isHit && { badgeTone: "danger" as const }),
    // If the card does not mention conflicts, nobody knows whether there are any, so it must not show "0".
    receiptTile:
      conflicts === null
        ? doneTile("建案", "blue")
        : ({ unit: "冲突", value: `${conflictHits.length}`, tone: isHit ? "redline" : "blue" } as const)
  }
}

const readGap = ({ headline, payload }: CardReading) => ({
  title: wordsOf(headline, payload["task"], payload["claim"]),
  body: quoteBody(proseOf(payload["missing"])),
  receiptTile: doneTile("补证", "blue")
})

const readNote = (reading: CardReading) => {
  const { now, payload } = reading
  const recorded = formatAssistantClock(textOf(payload["recordedAt"]), now)
  return {
    headerNote: recorded === null ? "手机上记的" : `手机上记的 · ${recorded}`,
    body: quoteBody(proseOf(payload["text"])),
    noteFile: {
      label: payload["candidateSource"] === "match" ? "可能是" : "最近在办",
      candidates: candidatesOf(reading),
      selectedProjectId: textOf(payload["selectedProjectId"]) || null
    },
    note: namedCases(payload),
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
  const role = wordsOf(payload["roleId"], payload["role"])
  const roleLabel = spokenLabel(ROLES, role)
  return {
    body: rowsBody([
      ...row("专业岗", roleLabel ?? ""),
      ...row("任务", wordsOf(payload["taskTitle"], payload["title"]))
    ]),
    isUnclear: role !== "" && roleLabel === null,
    note: proseOf(payload["instruction"]) || null,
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
