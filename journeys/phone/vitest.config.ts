import { defineConfig } from "vitest/config"

export default defineConfig({
  cacheDir: "../../.cache/vite",
  test: {
    root: import.meta.dirname,
    globalSetup: "setup.ts",
    include: ["*.journey.ts"],
    testTimeout: 60_000
  }
})
