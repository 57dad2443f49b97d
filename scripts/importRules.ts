/** What each package may use of the others; imports point downwards only. */
const MAY_USE: Readonly<Record<string, ReadonlyArray<string>>> = {
  contracts: [],
  shared: ["contracts"],
  "client-runtime": ["contracts", "shared"],
  mobile: ["contracts", "shared", "client-runtime"],
  sandbox: ["contracts", "shared"]
}

/**
 * The floors of the app, from the ground up: each uses only those below it. A folder that is not named here is one of the
 * features. Files at the top of the app put it together, as the shell does.
 */
const FLOORS = ["platform", "persistence", "theme", "account", "connection", "docket", "features", "shell"]

/** "start" draws the first screen in place of the shell, before the app is there. So it stands on the same floor. */
const SHELL_FOLDERS = ["shell", "start"]

const floorOf = (file: string): number => {
  const folder = file.split("/")[1] ?? ""
  if (folder.includes(".") || SHELL_FOLDERS.includes(folder)) return FLOORS.indexOf("shell")
  return FLOORS.indexOf(FLOORS.includes(folder) ? folder : "features")
}

/** What fills the whole window, as opposed to the views that it is made of. */
const SCREEN_OF_THE_APP = /^mobile\/.*Screen\.tsx$/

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
    if (fromPackage !== "mobile" || toFolder === fromFolder) return undefined
    const [own, used] = [floorOf(from), floorOf(to)]
    if (used > own)
      return `mobile/${fromFolder} stands below ${to}: hand it down, or move it to a lower floor.`
    if (used < own || !SCREEN_OF_THE_APP.test(to)) return undefined
    return `Only mobile/shell knows the screens of mobile/${toFolder}: navigate there, or use what the screen is made of.`
  }

  if (inTest || fromPackage === "sandbox") return undefined
  if (to.startsWith("node:")) return `${fromPackage} runs on the phone, where ${to} does not exist.`
  if (fromPackage !== "mobile" || fromFolder === "platform" || !from.includes("/", "mobile/".length))
    return undefined
  if (/^@?expo\b/.test(to)) return `Only mobile/platform uses ${to}: import the facility from there.`
  const device = to === "react-native" && names.find((name) => DEVICE_PARTS_OF_REACT_NATIVE.includes(name))
  return device
    ? `Only mobile/platform uses ${device} of react-native: import the facility from there.`
    : undefined
}
