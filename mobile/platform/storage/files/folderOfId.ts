import type { FilePath } from "./filePath"

/** Where files that belong to one computer lie below a folder. An id made of dots alone would else lead out of it. */
export const folderOfId = (folder: FilePath, id: string): FilePath =>
  `${folder}/${/^\.+$/.test(id) ? id.replaceAll(".", "%2E") : encodeURIComponent(id)}`
