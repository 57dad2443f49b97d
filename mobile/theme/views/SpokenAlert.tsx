import { useEffect } from "react"
import { announce } from "../../platform/screen/announce"

/** Stands in whatever has the role "alert". Browsers read that out as soon as it appears, phones only call it so. */
export function SpokenAlert({ text }: { readonly text: string }) {
  useEffect(() => announce(text), [text])
  return null
}
