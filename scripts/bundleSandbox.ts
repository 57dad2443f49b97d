import * as path from "node:path"
import { rolldown } from "rolldown"

const root = path.dirname(import.meta.dirname)

/** Parts of the sandbox read files that lie beside them, so each keeps the folder of its source. */
const besideItsSource = {
  name: "beside its source",
  transform: (code: string, id: string) =>
    id.startsWith(root) && !id.includes("node_modules") && code.includes("import.meta.dirname")
      ? code.replaceAll("import.meta.dirname", JSON.stringify(path.dirname(id)))
      : undefined
}

/**
 * Bundles the sandbox into that folder. To start it from its thousand source files would take two seconds more of a
 * processor.
 */
export const bundleSandbox = async (folder: string): Promise<string> => {
  const program = await rolldown({
    cwd: root,
    input: "sandbox/main.ts",
    platform: "node",
    plugins: [besideItsSource],
    logLevel: "silent"
  })
  await program.write({
    dir: folder,
    format: "esm",
    entryFileNames: "[name].mjs",
    chunkFileNames: "[name]-[hash].mjs"
  })
  await program.close()
  return path.join(folder, "main.mjs")
}
