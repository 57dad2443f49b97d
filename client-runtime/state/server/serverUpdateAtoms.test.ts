import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { ServerLifecycleStreamReadyEvent } from "@quarnix/contracts/server/serverLifecycle"
import type { ServerSelfUpdateError, ServerSelfUpdateResult } from "@quarnix/contracts/server/updates"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import type { RpcClientError } from "effect/rpc/RpcClientError"
import * as Stream from "effect/Stream"
import { assert, describe, it } from "vitest"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { serverConfigFixture } from "../../rpc/serverConfig.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import { squashAtomCommandFailure } from "../commandResult.ts"
import { createAtomCommandScheduler } from "../commandScheduler.ts"
import { lostSocket, ready, refused } from "./serverUpdate.testing.ts"
import { createServerUpdateAtoms } from "./serverUpdateAtoms.ts"

const setup = (answer: Effect.Effect<ServerSelfUpdateResult, RpcClientError | ServerSelfUpdateError>) => {
  const office = Effect.runSync(connectionByHand)
  const lifecycle = Effect.runSync(Queue.unbounded<ServerLifecycleStreamReadyEvent>())
  const session = () =>
    fakeSession({
      client: {
        [WS_METHODS.serverUpdateServer]: () => answer,
        [WS_METHODS.subscribeServerLifecycle]: () => Stream.fromQueue(lifecycle)
      } as never
    })
  const config = serverConfigFixture({ capabilities: { serverSelfUpdate: "respawn" } })
  const { updateServer, updateStateAtom } = createServerUpdateAtoms(Atom.runtime(office.registry), {
    configValueAtom: () => Atom.make(() => config),
    serverChanges: createAtomCommandScheduler()
  })
  const cells = AtomRegistry.make()
  const state = updateStateAtom(office.environmentId)
  const steps: Array<string> = []
  cells.subscribe(
    state,
    (update) =>
      steps.push(
        update.status === "idle"
          ? "idle"
          : `${update.status} ${update.stage} ${update.fromVersion}>${update.targetVersion}`
      ),
    { immediate: true }
  )
  Effect.runSync(office.connected(session()))
  const run = updateServer.run(cells, {
    environmentId: office.environmentId,
    input: { targetVersion: "2" }
  })
  return { office, lifecycle, session, steps, run }
}

describe("the update of a server", () => {
  it("succeeds when the server that cut off the call comes back on the new version", async () => {
    const { lifecycle, office, run, session, steps } = setup(Effect.fail(lostSocket))
    await settled()
    Effect.runSync(office.lost({ phase: "backoff" }))
    Effect.runSync(Queue.offer(lifecycle, ready("1")))
    Effect.runSync(office.connected(session()))
    await settled()
    assert.strictEqual(steps.at(-1), "running resuming 1>2")
    Effect.runSync(Queue.offer(lifecycle, ready("2")))
    assert.strictEqual(AsyncResult.getOrThrow(await run).method, "respawn")
    assert.deepStrictEqual([...new Set(steps)], ["idle", "running downloading 1>2", "running resuming 1>2"])
    assert.strictEqual(steps.at(-1), "idle")
  })

  it("shows why the server refused", async () => {
    const { run, steps } = setup(Effect.fail(refused))
    const result = await run
    assert.strictEqual(AsyncResult.isFailure(result) && squashAtomCommandFailure(result), refused)
    assert.strictEqual(steps.at(-1), "failed downloading 1>2")
  })
})
