import { logFailure } from "@quarnix/shared/logFailure"
import { useEffect } from "react"
import { showTopToast } from "../../theme/overlays/topToast"
import { putBackPhotograph } from "./awaitedPhotograph"

const putBack = async () => {
  if (await putBackPhotograph()) showTopToast("刚才拍的照片还在，已放回原处", 4000)
}

export default function LostPhotograph() {
  useEffect(() => {
    putBack().catch((error: unknown) =>
      logFailure("[composer-attachments] could not put back a photograph", error)
    )
  }, [])
  return null
}
