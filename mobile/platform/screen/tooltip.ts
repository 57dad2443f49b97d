import type { ComponentRef, RefCallback } from "react"
import type { View } from "react-native"

/** Says something of a control for as long as a mouse rests on it. Give it as the control's `ref`; an empty text says nothing. */
export const tooltip: (text: string) => RefCallback<ComponentRef<typeof View>> | null = () => null
