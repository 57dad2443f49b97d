import { readFileSync } from "node:fs"

/** What each package may use of the others; imports point downwards only. */
const MAY_USE: Readonly<Record<string, ReadonlyArray<string>>> = {
  contracts: [],
  shared: ["contracts"],
  "client-runtime": ["contracts", "shared"],
  mobile: ["contracts", "shared", "client-runtime"],
  sandbox: ["contracts", "shared"]
}

/** The folders of the app, as the table of its floors names them. Each uses only those after it. */
const [floors] = /^\| floor [^#]+/m.exec(readFileSync("docs/ways.md", "utf8"))!
const FOLDERS = Array.from(floors.matchAll(/`([\w-]+)\/`/g), ([, name]) => name!)

/** Files at the top of the app put it together, as the shell does. "start" draws the first screen before the shell is there. */
const isOnTop = (folder: string) => folder.includes(".") || folder === "shell" || folder === "start"

/**
 * The file of a screen, which fills the whole window, as opposed to the views that it is made of. All folders may use the screens
 * of the kit.
 */
const SCREEN_OF_THE_APP = /^mobile\/(?!theme\/).*Screen\.tsx$/

/** What react-native has of the device; mobile/platform offers the same for the browser too. */
const DEVICE_PARTS_OF_REACT_NATIVE = ["Alert", "AppState", "BackHandler", "Linking", "Share", "Vibration"]

const TEST_FILE = /\.(?:test|testing|bench)\.tsx?$/

export interface Import {
  /** The importing file, from the root of the repository. */
  readonly from: string
  /** The imported file in the same way, or the name of a module that is not ours. */
  readonly to: string
  /** The names between the braces. */
  readonly names: ReadonlyArray<string>
}

/** Why an import is refused, in one sentence; nothing if it is fine. */
export const importRefusal = ({ from, to, names }: Import): string | undefined => {
  const [fromPackage = "", fromFolder = ""] = from.split("/")
  const [toPackage = "", toFolder = ""] = to.split("/")
  const mayUse = MAY_USE[fromPackage]
  const inTest = TEST_FILE.test(from)

  if (to === "effect") return 'Import effect by module, such as "effect/Schema": its root pulls in all of it.'
  if (mayUse === undefined) return undefined

  if (toPackage in MAY_USE) {
    if (toPackage !== fromPackage) {
      // The sandbox is the other end, for tests too.
      if (mayUse.includes(toPackage) || (inTest && toPackage === "sandbox")) return undefined
      return `${fromPackage} may use ${mayUse.length === 0 ? "no other package" : `only ${mayUse.join(", ")}`}, not ${toPackage}.`
    }
    if (fromPackage !== "mobile" || toFolder === fromFolder || isOnTop(fromFolder)) return undefined
    if (SCREEN_OF_THE_APP.test(to))
      return `Only mobile/shell knows the screens of mobile/${toFolder}: navigate there, or use what the screen is made of.`
    // Tests may try a folder together with those that use it.
    if (inTest) return undefined
    const unnamed = [fromFolder, toFolder].find((folder) => !isOnTop(folder) && !FOLDERS.includes(folder))
    if (unnamed)
      return `docs/ways.md does not say on which floor mobile/${unnamed} stands: name it in the table there, after all folders that use it.`
    return FOLDERS.indexOf(toFolder) < FOLDERS.indexOf(fromFolder)
      ? `mobile/${fromFolder} stands below mobile/${toFolder} in docs/ways.md: move what it needs to a lower folder, or have it handed down as in mobile/frame/caseSteward.ts.`
      : undefined
  }

  if (inTest) return undefined
  if (/^(?:journeys|scripts)\//.test(to)) return `Only tests may use ${toPackage}, not ${fromPackage} itself.`
  if (fromPackage === "sandbox") return undefined
  if (to.startsWith("node:")) return `${fromPackage} runs on the phone, where ${to} does not exist.`
  if (fromPackage !== "mobile" || fromFolder === "platform" || !from.includes("/", "mobile/".length))
    return undefined
  if (/^@?expo\b/.test(to)) return `Only mobile/platform uses ${to}: import the facility from there.`
  const device = to === "react-native" && names.find((name) => DEVICE_PARTS_OF_REACT_NATIVE.includes(name))
  return device
    ? `Only mobile/platform uses ${device} of react-native: import the facility from there.`
    : undefined
}
