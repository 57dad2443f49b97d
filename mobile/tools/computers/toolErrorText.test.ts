import { VeskoraImageError } from "@quarnix/contracts/product/imageMethods"
import { VeskoraReviewError } from "@quarnix/contracts/product/reviewMethods"
import { expect, it } from "vitest"
import { toolErrorText } from "./toolErrorText"

it.each([
  [new VeskoraReviewError({ reason: "refused", message: "No model is available" }), "No model is available"],
  [new VeskoraImageError({ reason: "refused", message: "HEIC is not supported" }), "HEIC is not supported"],
  [new VeskoraReviewError({ reason: "refused", message: " " }), "操作没有成功，请稍后再试"],
  [new Error("Something else went wrong"), "操作没有成功，请稍后再试"]
])("says of %s: %s", (error, sentence) => expect(toolErrorText(error)).toBe(sentence))

it("says what failed, where that is known and the error has nothing for a lawyer", () => {
  expect(toolErrorText(new Error("Request failed with 500"), "上传失败")).toBe("上传失败")
})
