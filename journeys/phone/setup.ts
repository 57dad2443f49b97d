import type { TestProject } from "vitest/node"
import { phoneBundle } from "../../scripts/bundle.ts"
import { provideSandbox } from "../kit/provideSandbox.ts"

declare module "vitest" {
  interface ProvidedContext {
    /** The file with the app for Android as the sources are now. */
    phoneApp: string
  }
}

export default async (project: TestProject) => {
  project.provide("phoneApp", await phoneBundle())
  return provideSandbox()
}
