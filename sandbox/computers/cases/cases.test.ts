import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import { expect, it } from "vitest"
import { Phone } from "../phone.testing.ts"
import { startTestSandbox } from "../sandbox.testing.ts"

it("lists the cases under their present names, without those that were deleted", async () => {
  const { home, stop } = await startTestSandbox()
  const socket = await (await Phone.pair((await Effect.runPromise(home.state)).pairingLink)).connect()
  const list = async () => (await socket.call<any>("veskora.case.list")).cases
  const [first, second] = await list()
  const dispatch = (command: object) =>
    socket.call("orchestration.dispatchCommand", { ...command, commandId: randomUUID() })
  await dispatch({ type: "project.meta.update", projectId: first.projectId, title: "物业合同" })
  await dispatch({ type: "project.delete", projectId: second.projectId, force: true })
  expect(await list()).toEqual([{ ...first, title: "物业合同" }])
  socket.close()
  await stop()
})
