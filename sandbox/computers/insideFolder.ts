import { realpathSync } from "node:fs"
import * as path from "node:path"
import { Refused } from "./refusal.ts"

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

/** The place of `relative` in `folder`. Refuses paths that lead out of it, by ".." or by a link. */
export const insideFolder = (folder: string, relative: string): string => {
  const root = realpathSync(folder)
  const place = realPlace(path.resolve(root, relative))
  if (place !== root && !place.startsWith(root + path.sep)) {
    throw new Refused("这个路径不在案件文件夹里。")
  }
  return place
}
