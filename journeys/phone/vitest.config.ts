import { defineConfig } from "vitest/config"
import { atTestTime } from "../../scripts/clock/testTime.ts"
import { LongestFirst } from "../kit/longestFirst.ts"

/** The journeys with the app for Android. Its phones have the lawyers' time zone and language. */
Object.assign(process.env, { TZ: "Asia/Shanghai", LC_ALL: "zh_CN.UTF-8" })

export default defineConfig({
  resolve: { extensions: [".testing.ts", ".ts", ".tsx", ".js", ".mjs", ".json"] },
  cacheDir: "../../.cache/vite",
  test: {
    ...atTestTime(),
    root: `${import.meta.dirname}/..`,
    globalSetup: "phone/setup.ts",
    include: ["*.journey.ts", "phone/**/*.journey.ts"],
    // The journeys in browsers are made at the same time.
    maxWorkers: "50%",
    sequence: { sequencer: LongestFirst },
    // Each wait in a journey has a limit of its own. All together take minutes on a busy machine.
    testTimeout: 300_000,
    // What is broken fails twice; what only came too late does not.
    retry: 1,
    expect: { poll: { timeout: 30_000 } },
    hookTimeout: 60_000
  }
})
