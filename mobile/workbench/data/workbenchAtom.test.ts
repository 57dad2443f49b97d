import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { expect, it, vi } from "vitest"
import type { Decision } from "../../mailbox/decision"
import { eventFixture, titlesOf, today } from "../rules/workbench.testing"

// There is one computer, which sleeps. Each test sets its last answer and the decisions that wait for it.

const environmentId = EnvironmentId.make("office")
const answerAtom = Atom.make<object | null>(null).pipe(Atom.keepAlive)
const fetchedAtAtom = Atom.make<string | null>(null).pipe(Atom.keepAlive)
const waitingAtom = Atom.make<ReadonlyArray<Pick<Decision, "op" | "payload">>>([]).pipe(Atom.keepAlive)

vi.doMock("../../connection/computers/tabEnvironments", async (original) => ({
  ...(await original<object>()),
  tabEnvironmentsAtom: Atom.make({
    environments: [{ environmentId, label: "办公室电脑", connectionState: "available" }]
  })
}))
vi.doMock("../../mailbox/records/workbenchAnswers", async (original) => ({
  ...(await original<object>()),
  workbenchOf: () =>
    Atom.make((get) => ({ answer: get(answerAtom), fetchedAt: get(fetchedAtAtom), askedAt: 0, error: null }))
}))
vi.doMock("../../mailbox/commands/offlineCommands", async (original) => ({
  ...(await original<object>()),
  offlineCommandsAtom: Atom.make((get) =>
    get(waitingAtom).map((each) => ({ ...each, environmentId, id: "new", createdAt: `${today}T10:00:00Z` }))
  )
}))
const { keepAddedDate } = await import("../../mailbox/addedDates")
const { whyNotAllDatesAtom, workbenchItemsAtom, workbenchReportsAtom, workbenchSourcesAtom } =
  await import("./workbenchAtom")

const hearing = { title: "开庭", kind: "hearing", projectId: null, date: today, time: "09:30", location: "" }

it("what was added for a computer that has told of no dates yet stands there, and no day is called free", () => {
  appAtomRegistry.set(waitingAtom, [{ op: "workbench.createEvent", payload: hearing } as never])
  expect(titlesOf(appAtomRegistry.get(workbenchItemsAtom(today)))).toEqual(["开庭"])
  expect(appAtomRegistry.get(whyNotAllDatesAtom)).not.toBeNull()

  const told = { events: [eventFixture(today, "errand", { title: "立案" })], tasks: [] }
  appAtomRegistry.set(answerAtom, told)
  expect(titlesOf(appAtomRegistry.get(workbenchItemsAtom(today)))).toEqual(["立案", "开庭"])
  expect(appAtomRegistry.get(whyNotAllDatesAtom)).toBeNull()
  appAtomRegistry.set(answerAtom, { ...told, leftOut: 1 })
  expect(appAtomRegistry.get(whyNotAllDatesAtom)).not.toBeNull()
})

it("an answer that brings nothing new has no date arranged anew", () => {
  const told = { events: [eventFixture(today, "errand")], tasks: [] }
  const time = `${today}T10:00:00.000Z`
  appAtomRegistry.set(answerAtom, told)
  const end = appAtomRegistry.mount(workbenchSourcesAtom)
  const before = appAtomRegistry.get(workbenchSourcesAtom)
  appAtomRegistry.set(fetchedAtAtom, time)
  appAtomRegistry.set(answerAtom, structuredClone({ ...told, generatedAt: time }))
  expect(appAtomRegistry.get(workbenchSourcesAtom)).toBe(before)
  end()
})

it("of the steward's cards that wait, those that may change dates are counted, and no day is called free", () => {
  appAtomRegistry.set(answerAtom, { events: [], tasks: [] })
  const decisions = ["approve", "undo", "snooze", "dismiss"]
  appAtomRegistry.set(
    waitingAtom,
    decisions.map((decision) => ({ op: "assistant.decide", payload: { decision } }) as never)
  )
  expect(appAtomRegistry.get(workbenchReportsAtom)).toMatchObject([{ waitingCards: 2, waitingTicks: 0 }])
  expect(appAtomRegistry.get(whyNotAllDatesAtom)).not.toBeNull()
})

it("a hearing that was entered before this start stands there until its computer has told of it", () => {
  const decision = { environmentId, id: "before", op: "workbench.createEvent", payload: hearing }
  keepAddedDate({ ...decision, decidedAt: "2026-05-13T09:00:00.000Z" } as never)
  appAtomRegistry.set(waitingAtom, [])
  appAtomRegistry.set(answerAtom, { events: [], tasks: [] })
  const shown = ["2026-05-13T08:59:00.000Z", "2026-05-13T09:01:00.000Z"].map((fetchedAt) => {
    appAtomRegistry.set(fetchedAtAtom, fetchedAt)
    return titlesOf(appAtomRegistry.get(workbenchItemsAtom(today)))
  })
  expect(shown).toEqual([["开庭"], []])
})
