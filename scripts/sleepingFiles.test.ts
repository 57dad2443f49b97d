import { expect, it } from "vitest"
import { sleepingRefusals } from "./sleepingFiles.ts"

const APP = {
  "mobile/index.ts": ["mobile/row.ts"],
  "mobile/row.ts": [],
  "mobile/row.web.tsx": ["shared/time.ts"],
  "mobile/lists/groups.ts": ["mobile/lists/order.ts"],
  "mobile/lists/groups.test.ts": ["mobile/lists/groups.ts"],
  "mobile/lists/order.ts": [],
  "shared/time.ts": []
}
const imports = new Map(Object.entries(APP).map(([file, all]) => [file, all.map((to) => ({ to }))]))
const LISTS = "- Lists in groups: `mobile/lists/` `groups.ts`, `order.ts`"

it.each([
  ["all that sleeps", LISTS, []],
  ["too few", LISTS.replace(", `order.ts`", ""), ["mobile/lists/order.ts  Nothing that runs uses it"]],
  [
    "one that is gone",
    LISTS.replace("order.ts`", "order.ts`, `names.ts`"),
    ["mobile/lists/names.ts is gone"]
  ],
  ["one that browsers use", `${LISTS}, \`shared/\` \`time.ts\``, ["shared/time.ts is used now"]]
])("a page that names %s", (_, text, refusals) => {
  expect(sleepingRefusals(imports, { name: "ways.md", text })).toEqual(
    refusals.map((refusal) => expect.stringContaining(refusal))
  )
})
