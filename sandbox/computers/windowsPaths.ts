/** Where a computer with Windows has what lies in its folder on this machine. */
const HOME = "C:\\Users\\shen"

/** What members of records are called whose text is a path, from the root or from the folder of a case. */
const NAME_OF_PATH = /(?:path|cwd|root)$/i

/** How a computer writes the paths of its files. */
export interface PathsOfComputer {
  /** In whatever it says, also in the middle of a text. */
  readonly said: <Said>(what: Said) => Said
  /** In whatever it is told. */
  readonly heard: <Heard>(what: Heard) => Heard
}

export const PATHS_OF_THIS_MACHINE: PathsOfComputer = { said: (what) => what, heard: (what) => what }

/** Version control counts lines, and has "/" between folders on every system. */
const isOfVersionControl = (holder: object) => "additions" in holder

/** With every text changed that `change` changes. What has none of them stays the same object. */
const withTexts = <What>(what: What, change: (text: string, isPath: boolean) => string): What => {
  const walk = (value: unknown, isPath: boolean): unknown => {
    if (typeof value === "string") return change(value, isPath)
    if (typeof value !== "object" || value === null) return value
    if (Array.isArray(value)) {
      const items = value.map((item) => walk(item, false))
      return items.some((item, index) => item !== value[index]) ? items : value
    }
    let changed: Record<string, unknown> | undefined
    for (const [name, member] of Object.entries(value)) {
      const next = walk(member, NAME_OF_PATH.test(name) && !isOfVersionControl(value))
      if (next !== member) (changed ??= { ...value })[name] = next
    }
    return changed ?? value
  }
  return walk(what, false) as What
}

const isAddress = (text: string) => text.includes("://")

const withBackslashes = (path: string) => path.replaceAll("/", "\\")

/** Those of a computer with Windows whose files lie in `folder` on this machine. */
export const windowsPaths = (folder: string): PathsOfComputer => {
  const atHome = /^C:[\\/]Users[\\/]shen(?=$|[\\/])/i
  /** A path in the middle of a text ends where a link would. */
  const inText = (text: string) => {
    const [before, ...places] = text.split(folder)
    return [before, ...places.map((place) => place.replace(/^\/[^\s"'<>|)]*/, withBackslashes))].join(HOME)
  }
  return {
    said: (what) =>
      withTexts(what, (text, isPath) => {
        if (!isPath || isAddress(text)) return inText(text)
        return withBackslashes(text.replace(folder, () => HOME))
      }),
    heard: (what) =>
      withTexts(what, (text, isPath) =>
        isPath && !isAddress(text) ? text.replace(atHome, () => folder).replaceAll("\\", "/") : text
      )
  }
}
