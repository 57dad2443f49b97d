/** "document" is kept until the user deletes the app; the system may empty "cache" when space is short. */
type FileRoot = "document" | "cache"

/** A root and names below it, joined by slashes: "document/drafts/a%2Fb.json". Names are taken as they are. */
export type FilePath = `${FileRoot}/${string}`

/**
 * The names of a path, the root first. Names often come from outside (a file a colleague sent, an id in an
 * address), so a path that could leave its root, or mean two things, is refused.
 */
export const fileNames = (path: string): readonly [FileRoot, ...Array<string>] => {
  const [root, ...names] = path.split("/")
  const sound = names.every((name) => name !== "" && name !== "." && name !== ".." && !/[\\\0]/.test(name))
  if ((root !== "document" && root !== "cache") || names.length === 0 || !sound) {
    throw new Error("File path is not a root and plain names below it")
  }
  return [root, ...names]
}
