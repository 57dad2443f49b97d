import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"

/**
 * The address of a picture for a view that is at least `width` pixels wide. Give it back with `files.releaseUri`. Phones read
 * photographs in the size in which they are drawn; a browser keeps them whole in memory, so it gets a smaller copy.
 */
export type SmallPicture = (path: FilePath, width: number) => Promise<string>

export const smallPicture: SmallPicture = (path) => files.uri(path)
