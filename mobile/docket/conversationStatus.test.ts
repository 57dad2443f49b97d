import { ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Stream from "effect/Stream"
import { expect, it } from "vitest"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { office } from "../connection/runtime/connectionRuntime.testing"
import { resolveConversationStatus } from "./conversationStatus"

it("an agent is at work only for as long as its computer is there, or back in a moment", async () => {
  const [atWork, atRest] = shellSnapshotFixture({ projects: ["p"], threads: ["a@p", "b@p"] }).threads
  const threads = [{ ...atWork, session: { status: "running" } }, atRest]
  const snapshot = { ...shellSnapshotFixture({ projects: ["p"] }), threads }
  office.connect(serverConfigFixture(), {
    [WS_METHODS.subscribeServerConfig]: () => Stream.never,
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
      Stream.concat(Stream.succeed({ kind: "snapshot", snapshot }), Stream.never)
  })
  const cell = environmentThreadShells.threadShellsAtom
  appAtomRegistry.mount(cell)
  const statuses = async () => {
    await settled()
    return appAtomRegistry.get(cell).map(resolveConversationStatus)
  }
  expect(await statuses()).toEqual(["working", "ready"])
  office.lose()
  expect(await statuses()).toEqual(["working", "ready"])
  office.lose({
    phase: "backoff",
    attempt: 3,
    lastFailure: new ConnectionTransientError({ reason: "network", detail: "Gone." })
  })
  expect(await statuses()).toEqual(["unheard", "ready"])
})
