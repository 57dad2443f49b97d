import { defineConfig } from "vitest/config"

export default defineConfig({
  test: {
    include: ["{contracts,shared,client-runtime,mobile,sandbox,scripts}/**/*.test.{ts,tsx}"],
    exclude: ["**/node_modules/**", "**/dist/**"]
  }
})
