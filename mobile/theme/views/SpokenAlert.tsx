import { useEffect } from "react"
import { announce } from "../../platform/screen/announce"

/**
 * Put this into a view with the role "alert". Browsers read such a view out when it appears; on phones, this component does it.
 */
export function SpokenAlert({ text }: { readonly text: string }) {
  useEffect(() => announce(text), [text])
  return null
}
