import type { ReactNode } from "react"

/** Gives the keyboard's focus back to where it was when the user returns to a screen. Phones do this by themselves. */
export const KeepsFocus = ({ children }: { readonly children: ReactNode }) => children
