import type { ReactNode } from "react"

/** Inert also takes it out of the order in which the keyboard visits controls. */
export function Face({ children }: { readonly children: ReactNode }) {
  return <div inert>{children}</div>
}
