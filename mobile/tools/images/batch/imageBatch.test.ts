import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraImagePrepareSource, VeskoraPreparedImage } from "@quarnix/contracts/product/imageMethods"
import { expect, it } from "vitest"
import type { ComposerDrafts } from "../../../outbox/drafts/composerDraft"
import {
  draftsDocumentText,
  EMPTY_DRAFTS_DOCUMENT,
  decodePersistedComposerState
} from "../../../outbox/drafts/draftsDocument"
import { moveMaterial } from "../imageMaterials"
import { imagesOf, withKept, withoutImages } from "../keptImages"
import { freshBatch, type ImageProcessingState } from "./batchState"
import { createImageBatch } from "./imageBatch"
import type { ImageWork } from "./imageWork"

const OFFICE = EnvironmentId.make("office")
const HOME = EnvironmentId.make("home")

const photos = (count: number, from = 1) =>
  Array.from({ length: count }, (_, index) => ({
    id: `${from + index}`,
    type: "image" as const,
    name: `${from + index}.jpg`,
    mimeType: "image/jpeg",
    sizeBytes: 1,
    previewUri: "",
    fileUri: "photo"
  }))

const answerTo = (source: VeskoraImagePrepareSource): VeskoraPreparedImage => ({
  sourceId: `source of ${source.kind === "upload" ? source.attachmentId : source.path}`,
  name: "",
  kind: "image",
  width: 3,
  height: 4,
  bands: [],
  previewDataUrl: null,
  warnings: [],
  error: null
})

const REFUSED = new Error("图片已过期，请重新添加。")

const setup = () => {
  const log: Array<string> = []
  let drafts: ComposerDrafts = {}
  const hooks = {
    upload: async (_name: string, _signal: AbortSignal) => {},
    prepare: async (items: ReadonlyArray<VeskoraPreparedImage>) => items,
    exported: async (_sourceIds: ReadonlyArray<string>) => {}
  }
  const work: ImageWork = {
    upload: async (environmentId, { id, name }, signal) => {
      log.push(`${environmentId} gets ${name}`)
      await hooks.upload(name, signal)
      return id
    },
    forgetUpload: (_, id) => log.push(`upload ${id} forgotten`),
    forgetCopies: () => {},
    keep: (current) => (drafts = withKept(drafts, current, 0)),
    release: (draftKey, images) => (drafts = withoutImages(drafts, draftKey, images)),
    prepare: async (environmentId, sources) => {
      log.push(`${environmentId} prepares ${sources.length}`)
      return hooks.prepare(sources.map(answerTo))
    },
    forgetPrepared: (_, ids) => log.push(`released ${ids.join(", ")}`),
    forgetBatch: (_key, _, ids) => log.push(`released ${ids.length} at the end`),
    isRefused: (error) => error === REFUSED,
    exportPdf: async (draftKey, _, { items }, images) => {
      await hooks.exported(items.map(({ sourceId }) => sourceId))
      drafts = withoutImages(drafts, draftKey, images)
      return { filename: "a.pdf", pageCount: 1, bytes: 1, warnings: [], path: "a.pdf" }
    },
    errorText: (_, fallback) => fallback
  }
  const begin = (begun?: Partial<ImageProcessingState>) => createImageBatch(freshBatch(begun), work)
  const batch = begin()
  const restart = () =>
    (drafts = decodePersistedComposerState(
      draftsDocumentText({ ...EMPTY_DRAFTS_DOCUMENT, drafts }),
      0
    ).drafts)
  const kept = () =>
    Object.values(drafts).map((draft) =>
      imagesOf(draft)
        .map(({ id }) => id)
        .join("")
    )
  const shown = (of = batch) => of.get().materials.map(({ name, status }) => `${name} ${status}`)
  return { batch, begin, hooks, kept, log, restart, shown }
}

it("releases what arrives once it has ended", async () => {
  const { batch, begin, hooks, log, shown } = setup()
  hooks.prepare = async (items) => {
    batch.end()
    return items
  }
  await batch.addLocalImages(OFFICE, photos(21))
  expect(log.slice(21)).toEqual([
    "office prepares 20",
    ...photos(21).map(({ id }) => `upload ${id} forgotten`),
    `released ${photos(20)
      .map(({ id }) => `source of ${id}`)
      .join(", ")}`
  ])

  log.length = 0
  const second = begin()
  hooks.upload = async () => second.end()
  await second.addLocalImages(OFFICE, photos(2))
  expect(log).toEqual(["office gets 1.jpg", "upload 1 forgotten"])

  const third = begin()
  hooks.exported = async () => third.end()
  await third.exportPdf(OFFICE, { projectId: "p", filename: "a.pdf", items: [], layout: {} as never })
  expect(third.get().result).toBeNull()
  expect([batch, second, third].flatMap(shown)).toEqual([])
})

it("keeps what could not be sent, and goes on from there at a touch", async () => {
  const { batch, hooks, log, shown } = setup()
  hooks.upload = async (name) => {
    if (name === "2.jpg") throw new Error("The connection is gone.")
  }
  await batch.addLocalImages(OFFICE, photos(3))
  expect(shown()).toEqual(["1.jpg ready", "2.jpg failed", "3.jpg ready"])

  hooks.upload = async () => {}
  hooks.prepare = async () => []
  await batch.retry()
  expect(batch.get().materials[1]).toMatchObject({ error: "电脑没有返回这张图的结果" })

  log.length = 0
  hooks.prepare = async (items) => items
  await Promise.all([batch.retry(), batch.retry()])
  expect(log).toEqual(["office prepares 1"])
  expect(shown()[1]).toBe("2.jpg ready")
})

it("tries all that failed at one touch, and sends anew what the computer could not read", async () => {
  const { batch, hooks, log, shown } = setup()
  hooks.upload = async (name) => {
    if (name === "2.jpg") throw new Error("The disk is full.")
  }
  hooks.prepare = async ([first, ...others]) => [{ ...first!, error: "这张图片打不开" }, ...others]
  await batch.addLocalImages(OFFICE, photos(3))
  expect(shown()).toEqual(["1.jpg failed", "2.jpg failed", "3.jpg ready"])
  log.length = 0
  hooks.upload = async () => {}
  hooks.prepare = async (items) => items
  await batch.retry()
  expect(log).toEqual(["office gets 1.jpg", "office gets 2.jpg", "office prepares 2"])
  expect(shown()).toEqual(["1.jpg ready", "2.jpg ready", "3.jpg ready"])
})

it("gives the computer once more what it has lost with a new start of its program", async () => {
  const { batch, hooks, log, shown } = setup()
  await batch.addLocalImages(OFFICE, photos(2))
  log.length = 0
  let starts = 1
  hooks.prepare = async (items) => {
    const isGone = log.includes("office gets 2.jpg") ? null : "找不到这个附件。"
    return items.map((item) => ({
      ...item,
      sourceId: `${item.sourceId}, anew`,
      error: item.sourceId === "source of 2" ? isGone : null
    }))
  }
  const asked: Array<ReadonlyArray<string>> = []
  hooks.exported = async (sourceIds) => {
    asked.push(sourceIds)
    if (starts-- > 0) throw REFUSED
  }
  const items = ["source of 2", "source of 1"].map((sourceId) => ({ sourceId, kind: "image" as const }))
  const wanted = { projectId: "p", filename: "a.pdf", items, layout: {} as never }
  expect(await batch.exportPdf(OFFICE, wanted)).toMatchObject({ filename: "a.pdf" })
  expect(asked.at(-1)).toEqual(["source of 2, anew", "source of 1, anew"])
  expect(log).toEqual(["office prepares 2", "office gets 2.jpg", "office prepares 1"])
  expect(shown()).toEqual(["1.jpg ready", "2.jpg ready"])
})

it("has an image that is sent again while others are on their way prepared once", async () => {
  const { batch, hooks, log, shown } = setup()
  const third = Promise.withResolvers<void>()
  let again: Promise<void> | undefined
  hooks.upload = async (name) => {
    if (name === "1.jpg" && log.length === 1) throw new Error("The connection is gone.")
    if (name !== "3.jpg") return
    again = batch.retry()
    await third.promise
  }
  const answers = Promise.withResolvers<void>()
  hooks.prepare = async (items) => {
    await answers.promise
    return items
  }
  const added = batch.addLocalImages(OFFICE, photos(3))
  await new Promise((resolve) => setTimeout(resolve))
  third.resolve()
  await new Promise((resolve) => setTimeout(resolve))
  answers.resolve()
  await Promise.all([added, again])
  expect(log.filter((line) => line.includes("prepares"))).toEqual(["office prepares 1", "office prepares 2"])
  expect(shown()).toEqual(["1.jpg ready", "2.jpg ready", "3.jpg ready"])
})

it("ends the upload of an image that is taken out, without a word", async () => {
  const { batch, hooks, log, shown } = setup()
  hooks.upload = async (_, signal) => {
    batch.remove([batch.get().materials[0]!.localId])
    signal.throwIfAborted()
  }
  await batch.addLocalImages(OFFICE, photos(1))
  expect(shown()).toEqual([])
  expect(log).toEqual(["office gets 1.jpg"])
})

it("takes no other image for one that was taken out while the next was on its way", async () => {
  const { batch, hooks } = setup()
  hooks.upload = async (name) => {
    if (name === "2.jpg") batch.remove(["1"])
  }
  await batch.addLocalImages(OFFICE, photos(3))
  const sources = batch.get().materials.map(({ localId, prepared }) => [localId, prepared?.sourceId])
  expect(sources).toEqual([
    ["2", "source of 2"],
    ["3", "source of 3"]
  ])
})

it("sends all images of a batch to its first computer, as many as fit, twenty at a time", async () => {
  const { batch, log } = setup()
  expect(await batch.addLocalImages(OFFICE, photos(45))).toBe(0)
  expect(log.filter((line) => line.includes("prepares"))).toEqual([
    "office prepares 20",
    "office prepares 20",
    "office prepares 5"
  ])
  batch.chooseComputer(HOME)
  expect(await batch.addLocalImages(HOME, photos(18, 46))).toBe(3)
  expect(log.filter((line) => line.startsWith("home"))).toEqual([])
  expect(await batch.addCaseImage(OFFICE, { projectId: "p", path: "a.png", name: "a.png" })).toBe(false)
})

it("keeps images for another time until they are taken out or in a PDF", async () => {
  const { batch, begin, hooks, kept } = setup()
  hooks.upload = async (name) => {
    if (name === "4.jpg") throw new Error("The connection is gone.")
  }
  await batch.addLocalImages(OFFICE, photos(4))
  batch.remove(["1"])
  expect(kept()).toEqual(["234"])
  batch.change({ projectId: "p" })
  const pdf = { projectId: "p", filename: "a.pdf", items: [], layout: {} as never }
  await batch.exportPdf(OFFICE, pdf)
  expect(kept()).toEqual(["4"])
  batch.end()
  expect(kept()).toEqual(["4"])

  const next = begin()
  await next.addLocalImages(OFFICE, photos(1, 5))
  hooks.exported = async () => {
    throw new Error("The disk is full.")
  }
  await next.exportPdf(OFFICE, pdf).catch(() => undefined)
  next.end()
  expect(kept()).toEqual(["4", "5"])
})

it("makes another PDF of images that were changed after theirs", async () => {
  const { batch, kept } = setup()
  await batch.addLocalImages(OFFICE, photos(2))
  await batch.exportPdf(OFFICE, { projectId: "p", filename: "a.pdf", items: [], layout: {} as never })
  batch.change({ projectId: null, settings: batch.get().settings })
  expect([kept(), batch.get().result?.filename]).toEqual([[], "a.pdf"])
  batch.change({ materials: moveMaterial(batch.get().materials, "2", "first") })
  expect([kept(), batch.get().result]).toEqual([["21"], null])
})

it("is for the case whose papers come first, unless another was chosen", async () => {
  const { begin } = setup()
  const papersOf = (projectId: string) => ({ projectId, path: `${projectId}.png`, name: `${projectId}.png` })
  const first = begin()
  await first.addCaseImage(OFFICE, papersOf("p"))
  await first.addCaseImage(OFFICE, papersOf("q"))
  expect(first.get()).toMatchObject({ caseOn: OFFICE, projectId: "p" })

  const chosen = begin()
  chosen.chooseComputer(OFFICE)
  chosen.change({ projectId: "q" })
  chosen.propose("p")
  await chosen.addCaseImage(OFFICE, papersOf("p"))
  expect(chosen.get().projectId).toBe("q")

  const proposed = begin()
  proposed.chooseComputer(OFFICE)
  proposed.propose("p")
  await proposed.addLocalImages(OFFICE, photos(1))
  await proposed.addCaseImage(OFFICE, papersOf("q"))
  expect(proposed.get()).toMatchObject({ caseOn: OFFICE, projectId: "q" })

  // Images that were left are offered for their case, and stay with it if the lawyer has chosen it.
  const images = photos(1).map((attachment) => ({ id: attachment.id, attachment }))
  for (const isCaseProposed of [false, true]) {
    const left = begin({ projectId: "p", caseOn: OFFICE, isCaseProposed })
    await left.resume(OFFICE, images)
    await left.addCaseImage(OFFICE, papersOf("q"))
    expect(left.get().projectId).toBe(isCaseProposed ? "q" : "p")
  }
})

it("is as she left it after the app has ended: order, layout and images of the case", async () => {
  const { batch, begin, log, restart, shown } = setup()
  await batch.addLocalImages(OFFICE, photos(2))
  await batch.addCaseImage(OFFICE, { projectId: "p", path: "C:\\案\\借条.png", name: "借条.png" })
  const settings = { ...batch.get().settings, header: "证据 3", perPage: 4 } as const
  batch.change({ settings, materials: moveMaterial(batch.get().materials, "2", "last") })
  const { draftKey } = batch
  batch.end()
  const draft = restart()[draftKey]!
  log.length = 0
  const again = begin({ draftKey, settings: draft.imageBatch!.settings })
  await again.resume(OFFICE, imagesOf(draft))
  expect(shown(again)).toEqual(["1.jpg ready", "借条.png ready", "2.jpg ready"])
  expect(again.get().settings).toEqual(settings)
  expect(log).toEqual(["office gets 1.jpg", "office gets 2.jpg", "office prepares 3"])
})
