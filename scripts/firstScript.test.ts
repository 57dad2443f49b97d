import { expect, it } from "vitest"
import { firstScriptRefusals } from "./firstScript.ts"

const ROW = "mobile/workbench/drawnFirst/Row.tsx"
const PAGE = "mobile/workbench/drawnFirst/Page.tsx"
const TEXT = "mobile/theme/Text.tsx"

/** The files of a small app, each with what it imports. */
const refusalsOf = (added: Readonly<Record<string, ReadonlyArray<string>>>) => {
  const app = {
    "mobile/index.ts": [PAGE],
    [PAGE]: [TEXT, ROW],
    [ROW]: [TEXT, "react"],
    [TEXT]: ["react-native"],
    "mobile/cells.ts": ["effect/Effect", "effect/reactivity/Atom", "mobile/database.ts"],
    "mobile/database.ts": ["effect/Schema", "expo-sqlite"],
    ...added
  }
  const imports = Object.entries(app).map(([file, all]) => {
    const lines = all.map((to, index) => ({
      to,
      line: index + 1,
      module: to,
      names: [],
      isLoadedAtOnce: true
    }))
    return [file, lines] as const
  })
  return firstScriptRefusals(new Map(imports))
}

it.each([
  ["nothing where all is light", {}, []],
  ["a row that reads cells", { [ROW]: [TEXT, "mobile/cells.ts"] }, [`${ROW}:2 `]],
  [
    "a row that comes to them by another room",
    { [ROW]: ["mobile/cases/Line.tsx"], "mobile/cases/Line.tsx": ["mobile/cells.ts", "mobile/database.ts"] },
    [`${ROW}:1 `]
  ],
  ["a text of the whole app that reads cells, once", { [TEXT]: ["mobile/cells.ts"] }, [`${PAGE}:1 `]],
  [
    "each of two faults",
    { [PAGE]: ["expo-sqlite", ROW], [ROW]: ["mobile/cells.ts"] },
    [`${PAGE}:1 `, `${ROW}:1 `]
  ]
])("names %s", (_, added, named) => {
  const refusals = refusalsOf(added)
  expect(refusals.map((refusal) => refusal.slice(0, refusal.indexOf(" ") + 1))).toEqual(named)
})
