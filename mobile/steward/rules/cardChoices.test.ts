import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { assistantCardView } from "./assistantCardView"
import { assistantCardActions } from "./cardActions"
import { type CardChoices, primaryAction, proposedChoices, toggled } from "./cardChoices"

interface Given {
  readonly payload?: object
  readonly fields?: Partial<VeskoraAssistantCard>
  readonly choices?: Partial<CardChoices>
  /** True if the computer accepts no approvals from a phone. */
  readonly isClosed?: boolean
}

const press = (kind: string, { choices, fields, isClosed, payload }: Given) => {
  const card: VeskoraAssistantCard = {
    id: "card",
    version: 1,
    status: "pending",
    class: "confirm",
    kind,
    headline: [],
    createdAt: "",
    payload,
    ...fields
  }
  const view = assistantCardView(card, 0)
  const policy = { actions: true, approveKinds: isClosed ? [] : [kind], undoKinds: [] }
  return primaryAction(
    { card, view, choices: { ...proposedChoices(view), ...choices } },
    assistantCardActions(card, policy)
  )
}

const facts = {
  facts: [
    { id: "f", value: "1" },
    { id: "g", value: "2" },
    { value: "3", accepted: false }
  ]
}
const triage = {
  candidates: [{ projectId: "a", title: "甲" }],
  actions: [{ id: "file" }, { id: "task", label: "建待办" }]
}
const message = {
  variants: [
    { id: "a", text: "甲" },
    { id: "b", text: "乙" }
  ]
}
const elsewhere = { projectId: "elsewhere", title: "别处" }

it.each<readonly [string, string, Given, object | null]>([
  [
    "sends facts as they were given, in the order of ticking",
    "case_facts",
    {
      payload: facts,
      choices: { facts: toggled(toggled([0, 1], 0), 2) }
    },
    { isReady: true, patch: { acceptedFactIds: ["g", "f-2"] } }
  ],
  [
    "leaves to the computer which of two facts with one id is meant",
    "case_facts",
    {
      payload: {
        facts: [
          { id: "f", value: "1" },
          { id: "f", value: "2" }
        ]
      },
      choices: { facts: [1] }
    },
    null
  ],
  [
    "leaves out a fact that the card no longer has",
    "case_facts",
    { payload: facts, choices: { facts: [1, 3] } },
    { isReady: true, patch: { acceptedFactIds: ["g"] } }
  ],
  ["waits for a fact", "case_facts", { payload: facts, choices: { facts: [] } }, { isReady: false }],
  ["waits for a case", "file_triage", { payload: triage }, { isReady: false }],
  [
    "goes to the case that the steward found, rather than to the one that it came from",
    "file_triage",
    { payload: { ...triage, detectedProjectId: "a" }, fields: { projectId: "from", projectTitle: "乙" } },
    { isReady: true, patch: { selectedActionIds: ["task"], triageProjectId: "a" } }
  ],
  [
    "waits where the steward found a case that the card doesn't name",
    "file_triage",
    { payload: { ...triage, detectedProjectId: "found" }, fields: { projectId: "from", projectTitle: "乙" } },
    { isReady: false }
  ],
  [
    "waits where a note would go to a case without a name",
    "note_file",
    { payload: { selectedProjectId: "b", candidates: [{ projectId: "b" }] } },
    { isReady: false }
  ],
  [
    "goes to the case that was picked",
    "file_triage",
    { payload: triage, choices: { picked: elsewhere } },
    {
      isReady: true,
      patch: { selectedActionIds: ["task"], triageProjectId: "elsewhere" }
    }
  ],
  [
    "files a note",
    "note_file",
    { payload: triage, choices: { picked: elsewhere } },
    { patch: { projectId: "elsewhere" } }
  ],
  [
    "lets no permission be for one case where there is none",
    "autonomy_grant",
    { payload: { reason: "您都确认了" }, choices: { scope: "case" } },
    {
      patch: { scope: "global" }
    }
  ],
  [
    "copies the chosen wording and tells which",
    "outbound_message",
    { payload: message, choices: { variant: 1 } },
    {
      decision: "approve",
      copy: { text: "乙" },
      patch: { selectedVariantId: "b" }
    }
  ],
  [
    "copies the second of two with one id",
    "outbound_message",
    {
      payload: {
        variants: [
          { id: "a", text: "甲" },
          { id: "a", text: "乙" }
        ]
      },
      choices: { variant: 1 }
    },
    { decision: "approve", copy: { text: "乙" } }
  ],
  [
    "only copies where the computer couldn't be told what was sent",
    "outbound_message",
    { payload: { variants: [{ text: "甲" }] } },
    { decision: null, copy: { text: "甲" } }
  ],
  [
    "tries again with what is chosen now",
    "note_file",
    { payload: triage, choices: { picked: elsewhere }, fields: { status: "failed" } },
    { decision: "retry", patch: { projectId: "elsewhere" } }
  ],
  [
    "only copies",
    "outbound_message",
    { payload: message, isClosed: true },
    { decision: null, copy: { text: "甲" } }
  ],
  [
    "only copies a letter",
    "fee_request",
    { payload: { letterText: "信" }, isClosed: true },
    { decision: null }
  ],
  ["has nothing to copy", "fee_request", { isClosed: true }, null],
  [
    "tries again without copying anew",
    "outbound_message",
    { payload: message, fields: { status: "failed" } },
    {
      label: "重试",
      decision: "retry"
    }
  ],
  ["leaves a mail to the computer", "mail_send", {}, null]
])("the button %s", (_, kind, given, expected) => {
  const action = press(kind, given)
  if (expected === null) expect(action).toBeNull()
  else expect(action).toMatchObject(expected)
  expect(action).not.toMatchObject({ decision: "retry", copy: {} })
})

it("what was approved for another case than the proposed one is tried again for that", () => {
  const payload = { ...triage, selectedProjectId: "a" }
  expect(press("note_file", { payload })).toMatchObject({ patch: { projectId: "a" } })
  const failed = { payload, fields: { status: "failed" } }
  expect(press("note_file", failed)).toEqual({ label: "重试", isReady: true, decision: "retry" })
})
