import { defineConfig } from "vitest/config"
import { atTestTime } from "../scripts/clock/testTime.ts"
import { LongestFirst } from "./kit/longestFirst.ts"

export default defineConfig({
  // Some journeys import lists out of the app's code. With ".testing.ts" first, that code needs no device.
  resolve: { extensions: [".testing.ts", ".ts", ".tsx", ".js", ".mjs", ".json"] },
  cacheDir: "../.cache/vite",
  test: {
    ...atTestTime(),
    root: import.meta.dirname,
    globalSetup: "setup.ts",
    include: ["*.journey.ts"],
    // A browser that has made the journeys of one file makes those of the next.
    isolate: false,
    // Each journey needs a browser and a sandbox, which is several processes.
    maxWorkers: "75%",
    sequence: { sequencer: LongestFirst },
    // Each wait in a journey has a limit of its own. All together take minutes on a busy machine.
    testTimeout: 300_000,
    // What is broken fails twice; what only came too late does not.
    retry: 1,
    // On a busy machine a page may take seconds for what it does at once on an idle one.
    expect: { poll: { timeout: 30_000 } },
    hookTimeout: 60_000
  }
})
