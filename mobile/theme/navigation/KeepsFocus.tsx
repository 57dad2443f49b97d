import type { ReactNode } from "react"

/** Whoever comes back to a screen finds the keyboard's focus where it was. A phone's system sees to that itself. */
export const KeepsFocus = ({ children }: { readonly children: ReactNode }) => children
