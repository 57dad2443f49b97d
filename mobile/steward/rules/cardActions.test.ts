import { expect, it } from "vitest"
import { type AssistantActionPolicy, assistantActionPolicy, assistantCardActions } from "./cardActions"

const ALL = ["outbound_message", "mail_send", "deadline_add"]
const POLICY: AssistantActionPolicy = { actions: true, approveKinds: ALL, undoKinds: ALL }

const card = (kind: string, status = "pending") => ({
  id: "card",
  version: 1,
  class: "confirm",
  kind,
  status,
  headline: [],
  createdAt: "",
  result: { summary: "", canUndo: true }
})

it.each([
  ["a deadline", card("deadline_add"), POLICY, "approve defer"],
  ["a deadline that could not be entered", card("deadline_add", "failed"), POLICY, "retry"],
  ["a deadline that was entered", card("deadline_add", "done"), POLICY, "undo"],
  ["a mail, which goes out at the computer only", card("mail_send"), POLICY, "defer"],
  ["a mail that is out", card("mail_send", "done"), POLICY, ""],
  ["a text for somebody", card("outbound_message"), { ...POLICY, approveKinds: [] }, "defer copyOnly"],
  [
    "a text, where nothing may be decided",
    card("outbound_message"),
    { ...POLICY, actions: false },
    "copyOnly"
  ]
] as const)("%s", (_, given, policy, expected) => {
  const allowed = Object.entries(assistantCardActions(given, policy)).flatMap(([name, is]) =>
    is ? [name] : []
  )
  expect(allowed.join(" ")).toBe(expected)
})

it("only a computer that says what may be decided on phones lets them decide", () => {
  const mobileActions = { approveKinds: ALL, undoKinds: ["deadline_add"] }
  expect(assistantActionPolicy({ mobileActions } as never, true)).toEqual({ actions: true, ...mobileActions })
  const nothing = { actions: false, approveKinds: [], undoKinds: [] }
  expect([assistantActionPolicy({} as never, true), assistantActionPolicy(null, true)]).toEqual([
    nothing,
    nothing
  ])
  expect(assistantActionPolicy({ mobileActions } as never, false).actions).toBe(false)
})
