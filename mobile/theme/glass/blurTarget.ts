import { createContext, createRef } from "react"
import type { ComponentRef } from "react"
import type { View } from "react-native"
import type { BlurTargetRef } from "../../platform/screen/blur"

/** The view below everything that floats over all screens. The app's root attaches it. */
export const appBlurTargetRef: BlurTargetRef = createRef<ComponentRef<typeof View>>()

/** The view that glass surfaces blur. A screen may offer its own content, such as a feed that runs under its composer. */
export const GlassBlurTargetContext = createContext<BlurTargetRef | undefined>(undefined)
