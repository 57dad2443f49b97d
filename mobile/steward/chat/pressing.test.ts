import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { VeskoraAssistantError } from "@quarnix/contracts/product/assistantMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import { beforeAll, beforeEach, expect, it, vi } from "vitest"
import { setAccountSession } from "../../account/accountSession"
import { UNCONFIRMED } from "../../connection/away"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  clearComposerDraftContent
} from "../../outbox/drafts/draftOperations"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"
import { inputAttachments } from "../composer/inputAttachments"
import { stewardReachAtom } from "../data/stewardCells"
import { stewardDraftKey } from "../drafts/stewardDraft"
import { askSteward, decideCard, patrolNow, retrySteward, stopSteward } from "./pressing"

vi.spyOn(console, "warn").mockReturnValue()

const { environmentId } = office
const done = vi.fn((): Effect.Effect<object, unknown> => Effect.succeed({ ok: true }))
const connect = () =>
  office.connect(serverConfigFixture({ capabilities: { veskoraAssistant: { version: 2, actions: true } } }), {
    [WS_METHODS.veskoraAssistantSendPrompt]: done,
    [WS_METHODS.veskoraAssistantDecide]: done,
    [WS_METHODS.veskoraAssistantCancel]: done,
    [WS_METHODS.veskoraAssistantRetry]: done,
    [WS_METHODS.veskoraAssistantRunPatrol]: done,
    [WS_METHODS.veskoraAssistantSnapshot]: () => Effect.die("nobody looks")
  })

const question = { text: "电梯修好了吗", projectId: null, attachments: [], isKept: true }
const card = { id: "c1", version: 1, kind: "deadline_add" } as Parameters<typeof decideCard>[1]

appAtomRegistry.mount(stewardReachAtom(environmentId))

beforeAll(() => setAccountSession({ phase: "signedIn", user: { id: "chen" } } as never))

beforeEach(async () => {
  office.lose()
  await settled()
  done.mockClear()
  shownAlerts.length = 0
})

it.each([
  ["a question", () => askSteward(environmentId, question, () => undefined)],
  ["a decision", () => decideCard(environmentId, card, "approve")],
  ["a stop", () => stopSteward(environmentId)]
])("%s waits for a computer that is just being connected", async (_, press) => {
  const taken = press()
  await settled()
  expect({ asked: done.mock.calls.length, shownAlerts }).toEqual({ asked: 0, shownAlerts: [] })
  connect()
  await vi.waitUntil(() => done.mock.calls.length > 0)
  expect({ taken: await taken, shownAlerts }).toEqual({ taken: true, shownAlerts: [] })
})

it.each([
  ["approve", "dismissed", "这件事已经在别处点了“不用”。"],
  ["dismiss", "done", "这件事已经在别处办好了。"],
  ["approve", "done", undefined]
] as const)("a press on a card is told what came first: %s, %s", async (decision, status, told) => {
  connect()
  done.mockReturnValueOnce(Effect.succeed({ ok: true, card: { ...card, status } }))
  expect(await decideCard(environmentId, card, decision)).toBe(told === undefined)
  expect(shownAlerts[0]?.[1]).toBe(told)
})

it.each([
  ["question", () => askSteward(environmentId, question, () => undefined)],
  ["second try", () => retrySteward(environmentId)],
  ["patrol", () => patrolNow(environmentId)]
])("a %s that the computer has not answered is not said to have failed", async (_, press) => {
  connect()
  done.mockReturnValueOnce(Effect.fail(new Cause.TimeoutError("电脑没有及时响应，请稍后再试")))
  expect(await press()).toBe(false)
  expect(shownAlerts[0]?.slice(0, 2)).toEqual([UNCONFIRMED.title, UNCONFIRMED.detail])
})

it("a question is asked anew once its words were changed or its answer was stopped, and no earlier one is", async () => {
  connect()
  const ask = (projectId: string | null, text = question.text) =>
    askSteward(environmentId, { ...question, projectId, text }, () => undefined)
  const unheard: ReadonlyArray<Parameters<typeof ask>> = [["lift"], [null], [null], [null, "电梯还没修好吗"]]
  for (const given of unheard) {
    done.mockReturnValueOnce(Effect.fail(new Cause.TimeoutError("电脑没有及时响应，请稍后再试")))
    await ask(...given)
  }
  await stopSteward(environmentId)
  await ask(null)
  await ask("lift")
  const ids = done.mock.calls.flatMap((given: ReadonlyArray<any>) => given[0]?.commandId ?? [])
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 1, 1, 3, 4, 0])
})

it("a photograph that she takes out of the field stays on its computer if the steward may have got it, and only then", async () => {
  const key = stewardDraftKey(environmentId, null)
  const photograph = (id: string) =>
    ({
      id,
      type: "file",
      name: "传票.png",
      mimeType: "image/png",
      sizeBytes: 1,
      fileUri: "",
      uploadedAttachmentId: `upload-${id}`,
      uploadEnvironmentId: environmentId
    }) as const
  const refusal = new VeskoraAssistantError({ code: "busy", message: "助理正忙" })
  const noAnswer = new Cause.TimeoutError("电脑没有及时响应，请稍后再试")
  const sent = { unanswered: [noAnswer], refused: [refusal], "refused later": [noAnswer, refusal] }
  connect()
  appendComposerDraftAttachments(key, ["not sent", ...Object.keys(sent)].map(photograph))
  for (const [id, errors] of Object.entries(sent))
    for (const error of errors) {
      const held = getComposerDraftSnapshot(key).attachments.filter((each) => each.id === id)
      const attachments = inputAttachments(held, new Map(), environmentId)
      done.mockReturnValueOnce(Effect.fail(error))
      expect(await askSteward(environmentId, { ...question, attachments }, () => undefined)).toBe(false)
    }
  clearComposerDraftContent(key)
  const toBeDeleted = async () =>
    JSON.parse((await files.readText("document/ownerless-uploads.json")) ?? "[]")
  await expect
    .poll(toBeDeleted)
    .toMatchObject([{ uploadedAttachmentId: "upload-not sent" }, { uploadedAttachmentId: "upload-refused" }])
})

it("a question does not go out without a photograph that still waits for the computer", async () => {
  const photograph = {
    localId: "p",
    name: "传票.png",
    status: "waiting",
    progress: 0,
    remoteId: null,
    error: null
  } as const
  const asked = askSteward(environmentId, { ...question, attachments: [photograph] }, () => undefined)
  connect()
  expect([await asked, done.mock.calls.length, shownAlerts[0]?.[0]]).toEqual([false, 0, "附件还在上传"])
})
