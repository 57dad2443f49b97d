import { type ComponentRef, type ReactNode, useEffect, useRef } from "react"
import { ScrollView } from "react-native"
import { onceShown } from "../../platform/screen/onceShown"

interface GrowingRowProps {
  /** Identifies the last thing in the row. When it changes, the row scrolls to its end. */
  readonly last: string | undefined
  readonly contentContainerClassName: string
  readonly children: ReactNode
}

/** A row to which the user adds one thing after another. Where there is no room for all, she sees what she has just added. */
export function GrowingRow({ last, ...row }: GrowingRowProps) {
  const view = useRef<ComponentRef<typeof ScrollView>>(null)
  const lastBefore = useRef(last)
  useEffect(() => {
    if (lastBefore.current === last) return undefined
    lastBefore.current = last
    return onceShown(() => view.current?.scrollToEnd())
  }, [last])
  return (
    <ScrollView
      {...row}
      ref={view}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      className="grow-0"
    />
  )
}
