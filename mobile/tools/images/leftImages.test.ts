import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { afterEach, expect, it } from "vitest"
import type { ToolComputer } from "../computers/toolComputers"
import { keepPages, keptPages } from "../pages/keptPages"
import type { ImageBatch } from "./batch/imageBatch"
import type { KeptImage } from "./keptImages"
import { computerFor, deleteImages, takeUpLayout } from "./leftImages"
import { beginBatch, keepOpen } from "./openBatches"

const environmentId = EnvironmentId.make("office")

const begin = (projectId: string | null, computer = environmentId) => {
  const batch = beginBatch()
  batch.chooseComputer(computer)
  if (projectId !== null) batch.change({ projectId })
  return batch
}

const setHeader = (batch: ImageBatch, header: string) =>
  batch.change({ settings: { ...batch.get().settings, header } })

/** The screen of a batch opens and closes. */
const visit = async (batch: ImageBatch, act: (batch: ImageBatch) => unknown) => {
  const close = keepOpen(batch)
  await act(batch)
  const shown = batch.get()
  close()
  return shown
}

const writeHeader = (projectId: string | null, header: string) =>
  visit(begin(projectId), (batch) => setHeader(batch, header))

const headerFrom = async (projectId: string | null) =>
  (await visit(begin(projectId), takeUpLayout)).settings.header

afterEach(() =>
  visit(begin(null), async (batch) => {
    await takeUpLayout(batch)
    setHeader(batch, "")
  })
)

it("a header comes back with its case to whoever has chosen none", async () => {
  await writeHeader("shen", "证据 3：沈某借条")
  const { projectId, settings } = await visit(begin(null), takeUpLayout)
  expect([projectId, settings.header]).toEqual(["shen", "证据 3：沈某借条"])
})

it.each([
  ["of no case", null],
  ["of one case", "shen"]
])("a header %s is on no other client's exhibits, and comes back later", async (_, projectId) => {
  await writeHeader(projectId, "证据 3：沈某借条")
  expect(await headerFrom("qian")).toBe("")
  expect(await headerFrom(projectId)).toBe("证据 3：沈某借条")
})

it("a header stays with its own images while the lawyer photographs for another client, or anew for the same one", async () => {
  const shen = begin("shen")
  await visit(shen, async () => {
    setHeader(shen, "证据 3：沈某借条")
    await writeHeader("qian", "证据 1：租约")
    expect(await headerFrom("shen")).toBe("")
    expect(shen.get().settings.header).toBe("证据 3：沈某借条")
  })
  expect(await headerFrom("shen")).toBe("证据 3：沈某借条")
  expect(await headerFrom("qian")).toBe("证据 1：租约")
})

it("a case that only the app has proposed gives way to that of the papers, also after a header has come back", async () => {
  await visit(begin(null), (batch) => {
    setHeader(batch, "微信记录")
    batch.propose("shen")
  })
  expect(await visit(begin(null), takeUpLayout)).toMatchObject({
    caseOn: environmentId,
    isCaseProposed: true,
    projectId: "shen"
  })
})

it("a header does not lead away from the copy of a case on another computer", async () => {
  await writeHeader("shen", "证据 3：沈某借条")
  const home = EnvironmentId.make("home")
  expect((await visit(begin("shen", home), takeUpLayout)).caseOn).toBe(home)
})

it("a photograph that comes while the lawyer is asked about deleting the others is not deleted with them", async () => {
  const photograph = (id: string) => ({
    id,
    type: "image" as const,
    name: id,
    mimeType: "",
    sizeBytes: 1,
    previewUri: ""
  })
  const { draftKey } = begin("shen")
  const earlier = photograph("earlier")
  await keepPages(draftKey, [earlier])
  await keepPages(draftKey, [photograph("later")])
  deleteImages({ draftKey, images: [{ id: earlier.id, attachment: earlier }] })
  expect(keptPages(draftKey).map(({ id }) => id)).toEqual(["later"])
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
