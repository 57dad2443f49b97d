import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { expect, it, vi } from "vitest"
import { serverEnvironment } from "../../connection/environmentServers"
import { composerDraftsAtom, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  clearComposerDraftsEnvironment,
  updateComposerDraftSettings
} from "../../outbox/drafts/draftOperations"
import { askNextIn, openQuestion, showInTab, tabQuestionAtom } from "../../outbox/drafts/openQuestions"
import { beginQuestionIn, placeOf, targetOf } from "../../outbox/drafts/questions"
import {
  deleteRelayPairingMetadata,
  setRelayPairingMetadata
} from "../../persistence/connections/relayPairings"
import { runtime } from "../../persistence/runtime"
import { hostTopToasts } from "../../theme/overlays/topToast"
import { askElsewhere, moveQuestion } from "./moveQuestion"
import {
  environmentId,
  loan,
  divorce,
  photograph,
  modelSelection,
  key,
  show,
  begin,
  write,
  ownerless,
  photographSlowly
} from "./questionField.testing"

it("what is half-written for a client is no part of a question that another screen begins, and stays where that one moves", async () => {
  begin(loan)
  write("底线是18万元，先不要告诉对方")
  appendComposerDraftAttachments(key(), [photograph])
  show(beginQuestionIn(loan, "关于《借条》，"))
  moveQuestion(key(), divorce)
  expect(getComposerDraftSnapshot(key())).toMatchObject({
    attachments: [],
    project: { projectId: "divorce" }
  })
  // The lawyer has left the question as it was.
  openQuestion(key())()
  expect(Object.values(appAtomRegistry.get(composerDraftsAtom))).toHaveLength(1)
  begin(loan)
  expect(getComposerDraftSnapshot(key())).toMatchObject({
    text: "底线是18万元，先不要告诉对方",
    attachments: [photograph],
    modelSelection
  })
})

it.each([
  ["calculation", null],
  ["review of a contract without a case", placeOf({ kind: "computer", environmentId })]
])("a %s stays in the case that was chosen for it, though nothing was added to it", (_, before) => {
  show(beginQuestionIn(before, "我算了「诉讼费」"))
  const close = openQuestion(key())
  moveQuestion(key(), loan)
  close()
  begin(loan)
  expect(getComposerDraftSnapshot(key()).text).toBe("我算了「诉讼费」")
})

it.each<[string, () => unknown]>([
  ["a computer was paired on the way there", () => askNextIn({ kind: "computer", environmentId })],
  ["the question's computer was removed meanwhile", () => clearComposerDraftsEnvironment(environmentId)]
])("the next question goes where the lawyer has chosen, also if %s", async (_, happens) => {
  for (const place of [loan, null]) {
    showInTab(beginQuestionIn(divorce))
    const question = appAtomRegistry.get(tabQuestionAtom)
    await happens()
    askElsewhere(question, targetOf(place))
    const inTab = appAtomRegistry.get(composerDraftsAtom)[appAtomRegistry.get(tabQuestionAtom)!]
    expect(inTab?.project?.projectId).toBe(place?.projectId)
    expect(inTab).toBeDefined()
  }
  appAtomRegistry.set(tabQuestionAtom, null)
})

it("whoever chooses a computer that gets all conversations reads that the phone answers in its place", async () => {
  const home = EnvironmentId.make("home")
  const pairing = { environmentId: home, backendOrigin: "", relayUrl: "", publicKey: "", did: "home" }
  await runtime.runPromise(setRelayPairingMetadata({ ...pairing, conversationSyncVersion: 2 }))
  const draw = vi.fn()
  const end = hostTopToasts(draw)
  begin(loan)
  write("底线是18万元，先不要告诉对方")
  askElsewhere(key(), { kind: "computer", environmentId: home })
  expect(getComposerDraftSnapshot(key()).project).toBeUndefined()
  expect(draw).toHaveBeenLastCalledWith("没有选案件，由手机直接回答，会同步到这台电脑")
  end()
  await runtime.runPromise(deleteRelayPairingMetadata(home))
})

const chosenOptions = [
  { id: "effort", value: "high" },
  { id: "webSearch", value: true }
]
const effort = { id: "effort", label: "", type: "select", options: [{ id: "high", label: "" }] }
const webSearch = { id: "webSearch", label: "", type: "boolean" }

it.each([
  ["has it too", "m", { optionDescriptors: [effort, webSearch] }, { options: chosenOptions }],
  ["has it with fewer options", "m", { optionDescriptors: [effort] }, { options: [chosenOptions[0]] }],
  ["has it without options", "m", null, {}],
  ["would refuse it", "another", null, undefined]
])("a model goes along to another computer that %s", (_, slug, capabilities, kept) => {
  const provider = {
    instanceId: modelSelection.instanceId,
    driver: "codex",
    enabled: true,
    installed: true,
    auth: { status: "authenticated" },
    models: [{ slug, name: slug, isCustom: false, capabilities }]
  }
  const config = { ...serverConfigFixture(), providers: [provider as never] }
  vi.spyOn(serverEnvironment, "configValueAtom").mockReturnValueOnce(Atom.make(config))
  begin(loan)
  write("起草起诉状")
  updateComposerDraftSettings(key(), { modelSelection: { ...modelSelection, options: chosenOptions } })
  moveQuestion(key(), { environmentId: EnvironmentId.make("home"), projectId: loan.projectId })
  expect(getComposerDraftSnapshot(key()).modelSelection).toEqual(kept && { ...modelSelection, ...kept })
})

it("a task that moves to another computer takes its files along, and has the first one delete its copies", async () => {
  const upload = { uploadedAttachmentId: "u", uploadEnvironmentId: environmentId }
  begin(loan)
  appendComposerDraftAttachments(key(), [{ ...photograph, ...upload }])
  moveQuestion(key(), divorce)
  moveQuestion(key(), { environmentId: EnvironmentId.make("home"), projectId: loan.projectId })
  expect(getComposerDraftSnapshot(key()).attachments).toEqual([photograph])
  await expect.poll(ownerless).toMatchObject([upload])
})

it("a photograph that is still being read goes to the client for whom it was chosen, and not to the next one", async () => {
  begin(loan)
  const [draftKey, photographIsRead] = [key(), photographSlowly()]
  begin(divorce)
  const next = key()
  begin(loan)
  expect(key()).toBe(draftKey)
  await photographIsRead()
  expect(getComposerDraftSnapshot(next).attachments).toEqual([])
  expect(getComposerDraftSnapshot(draftKey)).toMatchObject({
    attachments: [photograph],
    project: { projectId: "loan" }
  })
})
