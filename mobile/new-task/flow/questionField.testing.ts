import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { ProjectId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { settled } from "@quarnix/shared/settled.testing"
import * as Stream from "effect/Stream"
import { beforeEach, vi } from "vitest"
import { pickInto } from "../../composer/attachments/pickInto"
import { environmentProjects } from "../../connection/environmentProjects"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import { attachmentRoom, type PickedAttachments } from "../../outbox/attachments/pickAttachments"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../../outbox/drafts/draftOperations"
import { type QuestionPlace, questionIn } from "../../outbox/drafts/questions"
import { flattenQueuedThreadMessages } from "../../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom, threadOutboxManager } from "../../outbox/queue/threadOutboxManager"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"

// A computer with two cases, and a field in which questions are written. Each test begins with no draft and no waiting task.

vi.spyOn(console, "warn").mockReturnValue()

export const { environmentId } = office
export const loan = { environmentId, projectId: ProjectId.make("loan") }
export const divorce = { environmentId, projectId: ProjectId.make("divorce") }
/** A case that its computer has deleted. */
export const deleted = { environmentId, projectId: ProjectId.make("deleted") }
export const photograph = {
  id: "p",
  type: "file",
  name: "p.pdf",
  mimeType: "",
  sizeBytes: 1,
  fileUri: ""
} as const
export const modelSelection = { instanceId: ProviderInstanceId.make("codex"), model: "m" }

office.connect(serverConfigFixture(), {
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
    Stream.concat(
      Stream.succeed({
        kind: "snapshot",
        snapshot: shellSnapshotFixture({ projects: ["loan", "divorce", "veskora-workbench"] })
      }),
      Stream.never
    )
})
appAtomRegistry.mount(environmentProjects.projectsAtom)
await composerDrafts.ensureLoaded()
await settled()

export const queue = () => flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
/** The key of the draft in which the test writes. */
let shown = ""
export const key = () => shown
export const show = (question: string) => {
  shown = question
}
export const begin = (place: QuestionPlace) => show(questionIn(place))
export const write = (text: string) => {
  setComposerDraftText(key(), text)
  updateComposerDraftSettings(key(), { modelSelection })
}

beforeEach(async () => {
  for (const message of queue()) await threadOutboxManager.remove(message)
  composerDrafts.change(() => ({}))
  shownAlerts.length = 0
})

/** Files that computers have, and that no draft and no message needs any more. */
export const ownerless = async () =>
  JSON.parse((await files.readText("document/ownerless-uploads.json")) ?? "[]")

/** Chooses a photograph that is read only once the returned function is called. */
export const photographSlowly = () => {
  const [draftKey, read] = [key(), Promise.withResolvers<PickedAttachments>()]
  const picking = pickInto(
    draftKey,
    attachmentRoom(null, 0),
    () => read.promise,
    (picked) => appendComposerDraftAttachments(draftKey, picked)
  )
  return () => {
    read.resolve({ attachments: [photograph], error: null })
    return picking
  }
}
