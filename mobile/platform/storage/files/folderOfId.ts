import type { FilePath } from "./filePath"

/** The folder inside `folder` for one computer or account. An id such as ".." would otherwise lead out of `folder`. */
export const folderOfId = (folder: FilePath, id: string): FilePath =>
  `${folder}/${/^\.+$/.test(id) ? id.replaceAll(".", "%2E") : encodeURIComponent(id)}`
