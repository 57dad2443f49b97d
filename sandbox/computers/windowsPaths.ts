import { type Speech, withTexts } from "./speech.ts"

/** What the computer calls its folder on this machine. */
const HOME = "C:\\Users\\shen"

/** Members whose text is a path, such as "workspaceRoot" or "relativePath". */
const NAME_OF_PATH = /(?:path|cwd|root)$/i

/** Version control counts lines, and has "/" between folders on every system. */
const isOfVersionControl = (holder: object) => "additions" in holder

const isPath = (name: string, holder: object) => NAME_OF_PATH.test(name) && !isOfVersionControl(holder)

const isAddress = (text: string) => text.includes("://")

const withBackslashes = (path: string) => path.replaceAll("/", "\\")

/** Translates between the paths of this machine and those of a computer with Windows. Its files lie in `folder`. */
export const windowsPaths = (folder: string): Speech => {
  const atHome = /^C:[\\/]Users[\\/]shen(?=$|[\\/])/i
  /** A path in the middle of a text ends where a link would. */
  const inText = (text: string) => {
    const [before, ...places] = text.split(folder)
    return [before, ...places.map((place) => place.replace(/^\/[^\s"'<>|)]*/, withBackslashes))].join(HOME)
  }
  return {
    said: (what) =>
      withTexts(what, (text, name, holder) => {
        if (!isPath(name, holder) || isAddress(text)) return inText(text)
        return withBackslashes(text.replace(folder, () => HOME))
      }),
    heard: (what) =>
      withTexts(what, (text, name, holder) =>
        isPath(name, holder) && !isAddress(text)
          ? text.replace(atHome, () => folder).replaceAll("\\", "/")
          : text
      )
  }
}
