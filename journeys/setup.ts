import type { TestProject } from "vitest/node"
import { bundle } from "../scripts/bundle.ts"
import { provideChromium } from "../scripts/chromium.ts"
import { provideSandbox } from "./kit/provideSandbox.ts"

declare module "vitest" {
  interface ProvidedContext {
    /** The folder with the browser app as the sources are now. */
    app: string
  }
}

export default async (project: TestProject) => {
  project.provide("app", await bundle("web"))
  // Once, before many journeys want it.
  await provideChromium()
  return provideSandbox()
}
