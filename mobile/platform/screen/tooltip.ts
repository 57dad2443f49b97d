import type { ComponentRef, RefCallback } from "react"
import type { View } from "react-native"

/** To be given as a control's `ref`: shows a text while the mouse rests on it. Does nothing on phones, or for an empty text. */
export const tooltip: (text: string) => RefCallback<ComponentRef<typeof View>> | null = () => null
