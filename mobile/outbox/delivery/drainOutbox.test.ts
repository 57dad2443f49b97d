import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Stream from "effect/Stream"
import { expect, it, vi } from "vitest"
import { officeByHand } from "../../connection/runtime/officeByHand.testing"
import { queuedMessage, queuedTask } from "../queue/queue.testing"

vi.spyOn(console, "warn").mockReturnValue()
const showAlert = vi.fn()
vi.doMock("../../platform/screen/alerts", () => ({ showAlert }))
const office = officeByHand()
vi.doMock("../../connection/runtime/connectionRuntime", () => office.connectionRuntime)
const { threadOutbox } = await import("../queue/threadOutbox")
const { drainOutbox } = await import("./drainOutbox")

it("what waits for a conversation goes there with the first list that comes", async () => {
  await threadOutbox.enqueue(queuedMessage("a"))
  await threadOutbox.enqueue(queuedTask("b"))
  const stop = drainOutbox()
  await settled()
  const snapshot = shellSnapshotFixture({ projects: ["case"], threads: ["thread@case"] })
  office.connect(serverConfigFixture(), {
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
      Stream.concat(Stream.succeed({ kind: "snapshot", snapshot }), Stream.never)
  })
  await settled()
  expect(showAlert).not.toHaveBeenCalled()
  expect(office.sent.map(({ command }) => command)).toMatchObject([
    { type: "thread.turn.start", threadId: "thread" }
  ])
  stop()
})
