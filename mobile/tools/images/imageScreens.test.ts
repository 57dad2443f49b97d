import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import { imageBatch } from "./imageProcessing"
import { giveBackImages, openBatch } from "./imageScreens"
import { withAsked, withoutAsked } from "./keptImages"

const shown = () => [imageBatch.get().projectId, imageBatch.get().settings.header]

const openFor = (projectId: string, header: string) => {
  const close = openBatch()
  const before = shown()
  imageBatch.chooseComputer(EnvironmentId.make("office"))
  imageBatch.change({ projectId, settings: { ...imageBatch.get().settings, header } })
  return { before, close }
}

it("each screen has a batch of its own, whichever of them closes first", () => {
  const shen = openFor("shen", "结婚证")
  const qian = openFor("qian", "租约")
  const zhou = openFor("zhou", "借条")
  expect([qian.before, zhou.before]).toEqual([
    [null, ""],
    [null, ""]
  ])
  qian.close()
  expect(shown()).toEqual(["zhou", "借条"])
  zhou.close()
  expect(shown()).toEqual(["shen", "结婚证"])
  shen.close()
  expect(shown()).toEqual([null, ""])
})

it("images come back once their PDF could not be made, and not while the computer may still be at it", () => {
  const closeFirst = openBatch()
  const office = EnvironmentId.make("office")
  const kept = { name: "借条.png", mimeType: "image/png", sizeBytes: 1, previewUri: "", fileUri: "photo" }
  void imageBatch.addLocalImages(office, [{ id: "p", type: "image", ...kept }])
  const { draftKey } = imageBatch.get()
  const asked = { environmentId: office, projectId: "shen", filename: "借条.pdf", images: ["p"] }
  composerDrafts.change((drafts) => withAsked(drafts, draftKey, asked))
  openBatch()()
  expect(imageBatch.get()).toMatchObject({ draftKey, materials: [] })
  composerDrafts.change((drafts) => withoutAsked(drafts, draftKey))
  giveBackImages(draftKey)
  expect(imageBatch.get().materials.map(({ name }) => name)).toEqual(["借条.png"])
  openBatch()()
  expect(imageBatch.get().materials.map(({ name }) => name)).toEqual(["借条.png"])
  closeFirst()
})
