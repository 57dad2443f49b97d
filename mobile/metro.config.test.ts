import { createRequire } from "node:module"
import { expect, it } from "vitest"

// There are several copies of the bundler, of which `npm run dev` runs this one.
it("screens get new style classes while one edits them", () => {
  const load = createRequire(import.meta.url)
  load("./metro.config.js")
  const { Graph } = load("@expo/metro/metro/DeltaBundler/Graph")
  expect(Graph.prototype.initialTraverseDependencies).toHaveProperty("__uniwindLazyCssEntryPatched", true)
})
