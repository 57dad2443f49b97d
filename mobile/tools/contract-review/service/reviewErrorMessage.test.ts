import { VeskoraReviewError } from "@quarnix/contracts/product/reviewMethods"
import { expect, it } from "vitest"
import { reviewErrorMessage } from "./reviewErrorMessage"

const refused = (message: string) => new VeskoraReviewError({ reason: "refused", message })

it.each([
  [refused("The model is not available now"), "The model is not available now"],
  [refused(" "), "操作没有成功，请稍后再试"],
  [new Error("Something else went wrong"), "操作没有成功，请稍后再试"]
])("says of %s: %s", (error, sentence) => expect(reviewErrorMessage(error)).toBe(sentence))
