import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { imageBatch } from "./imageProcessing"
import { openBatch } from "./imageScreens"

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
