import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { AccountTokenResponse } from "@quarnix/contracts/account/accountService"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { expect, it, vi } from "vitest"
import { setAccountSession } from "../../account/accountSession"
import type { TabEnvironment } from "../../connection/computers/tabEnvironments"
import { pressInAlert, shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"

const office = EnvironmentId.make("office")
const computersAtom = Atom.make<ReadonlyArray<Partial<TabEnvironment>>>([]).pipe(Atom.keepAlive)
const areAllReadAtom = Atom.make(false).pipe(Atom.keepAlive)
const filing = Promise.withResolvers<never>()
const asked = vi.fn((): Promise<unknown> => filing.promise)

vi.doMock("../../connection/computers/tabEnvironments", async (original) => ({
  ...(await original<object>()),
  tabEnvironmentsAtom: Atom.make((get) => ({ environments: get(computersAtom) }))
}))
vi.doMock("../../connection/environmentCatalog", async (original) => {
  const { environmentCatalog, ...others } = await original<{ readonly environmentCatalog: object }>()
  const catalogValueAtom = Atom.make((get) => ({
    isReady: get(areAllReadAtom),
    entries: new Map(get(computersAtom).map((computer) => [computer.environmentId, {}]))
  }))
  return { ...others, environmentCatalog: { ...environmentCatalog, catalogValueAtom } }
})
vi.doMock("../../connection/environmentServers", async (original) => ({
  ...(await original<object>()),
  serverEnvironment: {
    configValueAtom: () =>
      Atom.make({
        environment: {
          capabilities: { veskoraCapture: { version: 1 }, veskoraVoiceTranscribe: { version: 1 } }
        }
      })
  }
}))
vi.doMock("../notes/captureOnComputer", () => ({ fileNoteOnComputer: asked, transcribeOnComputer: asked }))
const { default: captureCleaner } = await import("../captureCleaner")
const { ownNotes, runDrain } = await import("./captureDrain")
const { askAboutNote } = await import("./leftNotes")
const { enqueueRecording, removeQueuedNote } = await import("../notes/queuedNotes")

it("what a computer was filing when it was removed waits for the lawyer if it is of a case, and else for any other", async () => {
  await setAccountSession({
    phase: "signedIn",
    token: "lawyer",
    user: { id: "lawyer" }
  } as AccountTokenResponse & { readonly phase: "signedIn" })
  for (const [id, projectId] of [
    ["of a case", "case"],
    ["of none", null]
  ]) {
    const note = { id, environmentId: office, projectId, text: "说过的话", recordedAt: "now", durationMs: 1 }
    await files.write(`document/capture-outbox/${id}.json`, JSON.stringify(note))
  }
  const waiting = () =>
    ownNotes().map(({ environmentId, id, problem }) => [id, environmentId, problem !== null])
  // One computer was paired while the phone could not read yet which others it has.
  appAtomRegistry.set(computersAtom, [{ environmentId: EnvironmentId.make("home") }])
  await runDrain()
  expect(waiting()).toEqual([
    ["of a case", office, false],
    ["of none", office, false]
  ])
  appAtomRegistry.set(computersAtom, [{ environmentId: office, connectionState: "connected" }])
  appAtomRegistry.set(areAllReadAtom, true)
  const drained = runDrain()
  await expect.poll(() => asked.mock.calls.length).toBe(1)
  appAtomRegistry.set(computersAtom, [])
  await Effect.runPromise(captureCleaner(office))
  filing.reject(new Error("The connection has ended."))
  await drained
  await runDrain()
  expect(waiting()).toEqual([
    ["of a case", office, true],
    ["of none", null, false]
  ])
})

it("a note whose computer is removed keeps its case if the lawyer has it tried again while no other takes it", async () => {
  const before = ownNotes()
  askAboutNote(before[0]!)
  pressInAlert("再试一次")
  await expect.poll(() => shownAlerts.at(-1)![0]).toBe("没能重试")
  expect(ownNotes()).toEqual(before)
})

it("a note that the lawyer deletes while a computer writes it down is not filed, and does not come back", async () => {
  const speech = Promise.withResolvers<{ readonly text: string }>()
  asked.mockReset().mockReturnValueOnce(speech.promise)
  appAtomRegistry.set(computersAtom, [{ environmentId: office, connectionState: "connected" }])
  const id = "deleted"
  const sound = { path: "document/Audio/1.aac", mimeType: "audio/aac" } as const
  await files.write(sound.path, Uint8Array.of(1))
  const [other] = ownNotes()
  for (const note of ownNotes()) await removeQueuedNote(note)
  await enqueueRecording({ ...other!, id, environmentId: office, text: null, problem: null }, sound)
  const drained = runDrain()
  await expect.poll(() => asked.mock.calls.length).toBe(1)
  askAboutNote(ownNotes()[0]!)
  pressInAlert("删除")
  await expect.poll(ownNotes).toEqual([])
  speech.resolve({ text: "不要归档" })
  await drained
  expect(asked).toHaveBeenCalledTimes(1)
  expect(await files.readText(`document/capture-outbox/${id}.json`)).toBeNull()
})
