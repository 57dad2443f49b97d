import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { expect, it, vi } from "vitest"
import { computerPreferences, type HomeConversationTarget } from "../connection/computers/computerPreferences"
import { setComposerDraftText } from "../outbox/drafts/draftOperations"
import { beginQuestionIn, questionIn } from "../outbox/drafts/questions"
import { choose, mobilePreferencesAtom } from "../persistence/preferences/preferencesState"
import { preferComputer } from "./preferComputer"

const OFFICE: HomeConversationTarget = { kind: "computer", environmentId: "office" }
const HOME: HomeConversationTarget = { kind: "computer", environmentId: "home" }
const CASE: HomeConversationTarget = { ...OFFICE, projectId: "case" }
const CASE_AT_HOME: HomeConversationTarget = { ...HOME, projectId: "case" }

const chosen = () => {
  const stored = appAtomRegistry.get(mobilePreferencesAtom)
  return AsyncResult.isSuccess(stored) ? computerPreferences.of(stored.value).homeConversationTarget : null
}

it.each([
  ["goes to that computer", "", undefined, OFFICE],
  ["that is half-written for the phone stays there", "诉讼费怎么算", undefined, undefined],
  ["goes there also from another computer", "诉讼费怎么算", HOME, OFFICE],
  ["that is half-written about a case elsewhere stays there", "", CASE_AT_HOME, CASE_AT_HOME],
  ["keeps its case on a computer that is paired again", "", CASE, CASE]
])("after a pairing, the next question %s", async (_, text, before, after) => {
  appAtomRegistry.mount(mobilePreferencesAtom)
  await vi.waitUntil(() => chosen() !== null)
  choose(computerPreferences, { homeConversationTarget: before })
  setComposerDraftText(questionIn(null), text)
  const ofCase = { environmentId: EnvironmentId.make("home"), projectId: ProjectId.make("case") }
  setComposerDraftText(beginQuestionIn(ofCase), "押金怎么退")
  preferComputer(EnvironmentId.make("office"))
  expect(chosen()).toEqual(after)
})
