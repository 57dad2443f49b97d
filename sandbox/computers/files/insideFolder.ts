import { realpathSync } from "node:fs"
import * as path from "node:path"
import { Refused } from "../refusal.ts"

export class OutsideFolder extends Refused {
  /** Whether the path itself leads out, or a link that it passes. */
  readonly by: "path" | "link"

  constructor(by: "path" | "link") {
    super("这个路径不在案件文件夹里。")
    this.by = by
  }
}

/** Where a path leads once every link on the way is followed. What does not exist yet lies in what does. */
const realPlace = (wanted: string): string => {
  try {
    return realpathSync(wanted)
  } catch (error) {
    const parent = path.dirname(wanted)
    if ((error as NodeJS.ErrnoException).code !== "ENOENT" || parent === wanted) throw error
    return path.join(realPlace(parent), path.basename(wanted))
  }
}

const isWithin = (folder: string, place: string) => place === folder || place.startsWith(folder + path.sep)

/** The place of `wanted` in `folder`. Refuses what leads out of it, by ".." or by a link. */
export const insideFolder = (folder: string, wanted: string): string => {
  const root = realpathSync(folder)
  const direct = path.resolve(folder, wanted)
  const place = realPlace(direct)
  if (isWithin(root, place)) return place
  throw new OutsideFolder(isWithin(folder, direct) || isWithin(root, direct) ? "link" : "path")
}
