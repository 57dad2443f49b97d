import { useEffect, useState } from "react"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"

/** The address by which a picture or player loads a file of this phone. Null until it is there. */
export const useLocalUri = (path: FilePath | null, mimeType?: string): string | null => {
  const [uri, setUri] = useState<string | null>(null)
  useEffect(() => {
    if (path === null) return
    let isHere = true
    const made = files.uri(path, mimeType)
    made.then((own) => isHere && setUri(own)).catch(() => undefined)
    return () => {
      isHere = false
      made.then(files.releaseUri).catch(() => undefined)
    }
  }, [path, mimeType])
  return path === null ? null : uri
}
