import type { AccountTokenResponse } from "@quarnix/contracts/account/accountService"
import { expect, it } from "vitest"
import { setAccountSession } from "../../account/accountSession"
import { createKeptStore } from "../../kept/keptStore"
import { keptValues, waitingName } from "../../kept/keptValues"
import { files } from "../../platform/storage/files/files"
import { cardName, choicesOn, keepChoices, keptOfCard, rememberApproved, takeBackApproved } from "./keptCard"

const choices = {
  facts: [],
  triageActions: [],
  scope: "case",
  picked: { projectId: "b", title: "乙" }
} as const

it("what was answered on a card goes with it, and is not there on its next version", () => {
  const isAny = (_: unknown): _ is string => true
  const answeredOn = (version: number) => keptValues.get(cardName("office", { id: "fee", version }), isAny)
  keptValues.keep(cardName("office", { id: "fee", version: 1 }), "5,000")
  expect([answeredOn(1), answeredOn(2)]).toEqual(["5,000", undefined])
  keptValues.forget(cardName("office", { id: "fee", version: 1 }))
  expect(answeredOn(1)).toBeUndefined()
})

it("a card that failed is tried again as it was approved, and not with what was chosen here without approving it", () => {
  const card = { id: "note", version: 1, status: "pending", payload: { text: "说过的话" } }
  const failed = { ...card, version: 3, status: "failed" }
  keepChoices("office", card, choices)
  expect(choicesOn("office", { ...card, version: 2 })).toEqual(choices)
  expect(choicesOn("office", { ...card, version: 2, payload: { text: "别的话" } })).toBeUndefined()
  // The card was approved on another device, before the computer got this approval and refused it.
  rememberApproved("office", card)
  expect(choicesOn("office", failed)).toBeUndefined()
  keptValues.forget(keptOfCard("office", card))
  expect(choicesOn("office", failed)).toEqual(choices)
  const another = { ...choices, picked: null }
  keepChoices("office", failed, another)
  expect(choicesOn("office", failed)).toEqual(another)
})

it("what was taken back, approved on another device and has failed there is not tried again as it was first approved here", () => {
  const card = { id: "taken back", version: 1, status: "pending", payload: null }
  keepChoices("home", card, choices)
  rememberApproved("home", card)
  keptValues.forget(keptOfCard("home", card))
  takeBackApproved("home", card)
  expect(choicesOn("home", { ...card, version: 3 })).toEqual(choices)
  expect(choicesOn("home", { ...card, version: 5, status: "failed" })).toBeUndefined()
})

it("what was approved outlasts the app, for a card that is taken back later", async () => {
  const account = { token: "lawyer", user: { id: "lawyer" } } as AccountTokenResponse
  await setAccountSession({ phase: "signedIn", ...account })
  const card = { id: "note", version: 1, status: "pending", payload: null }
  keepChoices("office", card, choices)
  rememberApproved("office", card)
  keptValues.forget(keptOfCard("office", card))
  await keptValues.flush()
  const accountId = () => "lawyer"
  const next = createKeptStore({ files, accountId, isLasting: () => true, onUnsaved: () => undefined })
  await next.ensureRead()
  const isAny = (value: unknown): value is unknown => value !== undefined
  expect(next.get(waitingName("office", "approved cards"), isAny)).toMatchObject([{ last: { choices } }])
})
