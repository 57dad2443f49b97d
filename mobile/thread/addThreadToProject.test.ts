import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { VeskoraThreadActionError } from "@quarnix/contracts/product/threadActions"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Stream from "effect/Stream"
import { expect, it } from "vitest"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { office } from "../connection/runtime/connectionRuntime.testing"
import { shownAlerts } from "../platform/screen/alerts.testing"
import { addThreadToProject } from "./addThreadToProject"

const thread = { environmentId: office.environmentId, threadId: ThreadId.make("t1") }

office.connect(serverConfigFixture(), {
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
    Stream.concat(
      Stream.succeed({
        kind: "snapshot",
        snapshot: shellSnapshotFixture({ projects: ["loan", "divorce"], threads: ["t1@loan"] })
      }),
      Stream.never
    ),
  [WS_METHODS.veskoraThreadAddToProject]: () =>
    Effect.fail(new VeskoraThreadActionError({ reason: "already_in_project", message: "会话已在案件里" }))
})
appAtomRegistry.mount(environmentThreadShells.threadShellAtom(thread))
await settled()

it.each([
  ["loan", true, []],
  ["divorce", false, ["会话已在案件里"]]
])("a conversation that went into the loan case, and is put into %s", async (projectId, isThere, said) => {
  const adding = addThreadToProject(thread, ProjectId.make(projectId))
  // The list of cases takes no press meanwhile.
  const isSlow = new Promise((resolve) => setTimeout(resolve, 2000, "slow"))
  expect(await Promise.race([adding, isSlow])).toBe(isThere)
  expect(shownAlerts.map(([, message]) => message)).toEqual(said)
})
