import type { ReactNode } from "react"
import { ScrollView, Text, type TextStyle, View, type ViewStyle } from "react-native"
import { AppText } from "../../../theme/text/AppText"

export interface ElementProps {
  readonly className?: string
  readonly style?: ViewStyle | undefined
  readonly children?: ReactNode
}

/** In a browser these are the bare elements, which cost a fraction of a View and are read out and copied as such. */
export function Box({ className = "", style, children }: ElementProps) {
  return (
    <View className={className} style={style ?? null}>
      {children}
    </View>
  )
}
export const Quote = Box
export const BulletList = Box
export const NumberedList = Box
export const Item = Box

interface CodeProps {
  readonly className?: string
  readonly style?: TextStyle
  readonly children?: ReactNode
}

/** Keeps blanks and lines as they are written. */
export const Code = ({ className = "", style, children }: CodeProps) => (
  <AppText selectable className={`font-mono ${className}`} style={style ?? null}>
    {children}
  </AppText>
)

/** Looks like the code around it where its classes do not say otherwise. */
export const CodePart = ({ className = "", children }: Omit<CodeProps, "style">) => (
  <Text className={className}>{children}</Text>
)

/** A text that can't be selected, and so is not copied with the text around it. */
export const Label = ({ className = "", style, children }: CodeProps) => (
  <AppText selectable={false} className={className} style={style ?? null}>
    {children}
  </AppText>
)

export const lineSize = (fontSize: number, lineHeight: number): TextStyle => ({ fontSize, lineHeight })

/** Lets a browser skip a box while it is off the screen, where it takes about this much height. Phones draw everything. */
export const skippedWhenFar = (_height: number): ViewStyle => ({})

/** Lets the user move contents sideways that are wider than the screen. */
export function Sideways({ className = "", children }: Omit<ElementProps, "style">) {
  return (
    <View className={className}>
      <ScrollView
        horizontal
        nestedScrollEnabled
        bounces={false}
        showsHorizontalScrollIndicator={false}
        contentContainerClassName="min-w-full"
      >
        {children}
      </ScrollView>
    </View>
  )
}
