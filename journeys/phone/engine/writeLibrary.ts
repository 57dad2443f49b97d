import { writeFileSync } from "node:fs"
import * as path from "node:path"
import * as vm from "node:vm"
import { runInHermes } from "../../../scripts/hermes.ts"
import { partsOfLibrary } from "./library.ts"

// Writes down what the engine of phones knows of the language's library, whenever the app gets a newer one:
//     HERMES=<program> npx node journeys/phone/engine/writeLibrary.ts

const ASK = `(${partsOfLibrary})().map(({ name }) => name)`

const known = await runInHermes(`print(${ASK}.join("\\n"))`)
// A name that Node does not know belongs to the engine's shell, and not to the language.
const ofLanguage = new Set<string>(vm.runInNewContext(ASK))
const names = [...new Set(known.trim().split("\n"))].filter((name) => ofLanguage.has(name)).toSorted()
writeFileSync(path.join(import.meta.dirname, "library.txt"), `${names.join("\n")}\n`)
