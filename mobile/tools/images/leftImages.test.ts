import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { afterEach, expect, it } from "vitest"
import type { ToolComputer } from "../computers/toolComputers"
import { imageBatch } from "./imageProcessing"
import type { KeptImage } from "./keptImages"
import { computerFor, takeUpLayout } from "./leftImages"

const environmentId = EnvironmentId.make("office")

const begin = (projectId: string | null, computer = environmentId) => {
  imageBatch.reset()
  imageBatch.chooseComputer(computer)
  if (projectId !== null) imageBatch.change({ projectId })
}

const setHeader = (header: string) =>
  imageBatch.change({ settings: { ...imageBatch.get().settings, header } })

const headerFrom = async (projectId: string | null) => {
  begin(projectId)
  await takeUpLayout()
  return imageBatch.get().settings.header
}

afterEach(() => setHeader(""))

it("a header comes back with its case to whoever has chosen none", async () => {
  begin("shen")
  setHeader("证据 3：沈某借条")
  expect(await headerFrom(null)).toBe("证据 3：沈某借条")
  expect(imageBatch.get().projectId).toBe("shen")
})

it.each([
  ["of no case", null],
  ["of one case", "shen"]
])("a header %s is on no other client's exhibits, and comes back later", async (_, projectId) => {
  begin(projectId)
  setHeader("证据 3：沈某借条")
  expect(await headerFrom("qian")).toBe("")
  expect(await headerFrom(projectId)).toBe("证据 3：沈某借条")
})

it("a header that was begun for another client in between deletes none", async () => {
  begin("shen")
  setHeader("证据 3：沈某借条")
  begin("qian")
  setHeader("证据 1：租约")
  expect(await headerFrom("shen")).toBe("证据 3：沈某借条")
  expect(await headerFrom("qian")).toBe("证据 1：租约")
})

it("a case that only the app has proposed gives way to that of the papers, also after a header has come back", async () => {
  begin(null)
  setHeader("微信记录")
  imageBatch.propose("shen")
  await headerFrom(null)
  expect(imageBatch.get()).toMatchObject({ caseOn: environmentId, isCaseProposed: true, projectId: "shen" })
})

it("a header does not lead away from the copy of a case on another computer", async () => {
  begin("shen")
  setHeader("证据 3：沈某借条")
  const home = EnvironmentId.make("home")
  begin("shen", home)
  await takeUpLayout()
  expect(imageBatch.get().caseOn).toBe(home)
})

it("photographs go to any computer while that of their case is away, and images of a case only to its own", () => {
  const office = { environmentId, connectionState: "error" } as ToolComputer
  const home = { environmentId: EnvironmentId.make("home"), connectionState: "connected" } as ToolComputer
  const project = { environmentId, projectId: ProjectId.make("shen"), createdAt: "" }
  const ofCase = { environmentId, projectId: "shen", path: "借条.png", name: "借条.png" }
  const goesTo = (images: ReadonlyArray<KeptImage>) => computerFor({ images, project }, [office, home], home)
  expect(goesTo([{ id: "1" }])).toBe(home)
  expect(goesTo([{ id: "1" }, { id: "2", ofCase }])).toBeNull()
})
