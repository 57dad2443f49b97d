import { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import {
  parseProjectKey,
  parseProjectRefCollectionKey,
  parseThreadKey,
  projectRefCollectionKey,
  scopedThreadKey,
  threadKey
} from "./scopedKeys.ts"

const environmentId = EnvironmentId.make("e1")

it("keeps the two kinds of keys apart", () => {
  const stored = scopedThreadKey(environmentId, ThreadId.make("t1"))
  expect(stored).toBe("e1:t1")
  // @ts-expect-error
  expect(() => parseThreadKey(stored)).toThrow('Invalid scoped thread atom key: "e1:t1".')
  // @ts-expect-error
  expect(() => parseProjectKey(stored)).toThrow('Invalid scoped project atom key: "e1:t1".')
})

it("takes a key apart at its first separator only", () => {
  const thread = { environmentId, threadId: ThreadId.make("t\u00001") }
  expect(parseThreadKey(threadKey(thread))).toEqual(thread)
})

it("gives a list of references back in its order", () => {
  const refs = ["b", 'a"],["'].map((id) => ({ environmentId, projectId: ProjectId.make(id) }))
  expect(parseProjectRefCollectionKey(projectRefCollectionKey(refs))).toEqual(refs)
})

it.each(["no JSON", "{}", '[["e1",1]]', '[["e1"]]', '[["e1","p1","x"]]'])(
  "refuses the list key %s",
  (key) => {
    expect(() => parseProjectRefCollectionKey(key)).toThrow(
      "Invalid scoped project reference collection atom key"
    )
  }
)
