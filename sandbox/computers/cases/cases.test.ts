import { randomUUID } from "node:crypto"
import { expect, it } from "vitest"
import { pairPhone, startTestSandbox } from "../sandbox.testing.ts"

it("lists the cases under their present names, without those that were deleted", async () => {
  const { home, stop } = await startTestSandbox()
  const socket = await (await pairPhone(home)).connect()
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

it("puts a case together from its folder, its calendar and its conversations", async () => {
  const { office, stop } = await startTestSandbox()
  const socket = await (await pairPhone(office)).connect()
  const projectId = "民间借贷-周砚秋"
  const read = (part: string) => socket.call<any>(`veskora.case.${part}`, { projectId })
  const { actions, counts, parties } = await read("overview")
  const { documents, materials } = await read("materials")
  expect(parties).toMatchObject({ mine: "周砚秋", opposing: "贺临川" })
  expect(counts).toEqual({ materials: documents.length + materials.length, conversations: 2 })

  const { taskId } = actions.items.find(({ kind }: { kind: string }) => kind === "task")
  await socket.call("veskora.workbench.completeTask", { taskId, completed: true })
  expect((await read("overview")).actions.items).toHaveLength(actions.items.length - 1)
  await expect(socket.call("veskora.case.overview", { projectId: "nobody" })).rejects.toMatchObject([
    { error: { _tag: "VeskoraCaseError" } }
  ])
  socket.close()
  await stop()
})
