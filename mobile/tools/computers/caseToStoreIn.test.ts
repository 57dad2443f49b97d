import { expect, it } from "vitest"
import { caseToStoreIn } from "./caseToStoreIn"

it("stores nothing in another case than the chosen one", () => {
  const [latest, older] = [{ projectId: "latest" }, { projectId: "older" }]
  const choices = [null, "older", "on another computer"]
  expect(choices.map((each) => caseToStoreIn([latest, older], each))).toEqual([latest, older, null])
})
