import { existsSync } from "node:fs"
import { registerHooks } from "node:module"
import { fileURLToPath } from "node:url"

// Runs modules of the app in a process of their own, as they stand. What they ask of the device and of computers is in
// `phone.testing.ts`.

const PHONE = new URL("phone.testing.ts", import.meta.url).href
const OF_THE_PHONE = /\/(?:storage\/files\/files|screen\/alerts|runtime\/connectionRuntime)$/

const findModule = (specifier: string, parent: string): string => {
  if (OF_THE_PHONE.test(specifier) && parent !== PHONE) return PHONE
  const { href } = new URL(specifier, parent)
  const ending = [".testing.ts", ".ts"].find((each) => existsSync(fileURLToPath(href + each)))
  return href + (ending ?? "")
}

registerHooks({
  resolve: (specifier, context, next) => {
    const { parentURL } = context
    const isOurs = parentURL !== undefined && !parentURL.includes("/node_modules/")
    const found = next(
      isOurs && specifier.startsWith(".") ? findModule(specifier, parentURL) : specifier,
      context
    )
    return found.url.endsWith(".ts") ? { ...found, format: "module-typescript" } : found
  }
})
