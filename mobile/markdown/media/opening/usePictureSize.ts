import { useEffect, useState } from "react"
import type { Size } from "../displaySize"
import { sizeOfPicture } from "../Picture"

/** A picture's own size in pixels. Undefined until it is known, and null if it can't be read. */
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
