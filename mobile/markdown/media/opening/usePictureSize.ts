import { useEffect, useState } from "react"
import type { Size } from "../displaySize"
import { sizeOfPicture } from "../Picture"

/** In points, as it was taken. Undefined until that is known, and null where nobody can tell. */
export const usePictureSize = (uri: string): Size | null | undefined => {
  const [known, setKnown] = useState<{ readonly uri: string; readonly size: Size | null } | null>(null)
  useEffect(() => {
    let isHere = true
    const tell = (size: Size | null) => isHere && setKnown({ uri, size })
    sizeOfPicture(uri).then(tell, () => tell(null))
    return () => void (isHere = false)
  }, [uri])
  return known?.uri === uri ? known.size : undefined
}
