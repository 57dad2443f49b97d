import { useCallback, useMemo, useState } from "react"
import type { LayoutChangeEvent } from "react-native"

/** The smallest width and height that a finger hits reliably. */
export const MIN_TOUCH_TARGET = 44

interface Size {
  readonly width: number
  readonly height: number
}

/** By how much a control that is drawn this small takes touches beyond its edges. */
export const touchTargetHitSlop = (
  width: number,
  height: number,
  {
    target = MIN_TOUCH_TARGET,
    minimumSlop = 0
  }: { readonly target?: number; readonly minimumSlop?: number } = {}
) => {
  const vertical = Math.max(minimumSlop, Math.ceil((target - height) / 2))
  const horizontal = Math.max(minimumSlop, Math.ceil((target - width) / 2))
  return { top: vertical, bottom: vertical, left: horizontal, right: horizontal }
}

/** Layouts waver by fractions of a unit; only a real change is worth another drawing. */
const settled = (last: Size | null, next: Size): Size =>
  last && Math.abs(next.width - last.width) <= 0.5 && Math.abs(next.height - last.height) <= 0.5 ? last : next

/** Give both results to the same pressable. They stay the same objects until its size changes. */
export const useTouchTargetHitSlop = ({ minimumSlop = 0 }: { readonly minimumSlop?: number } = {}) => {
  const [size, setSize] = useState<Size | null>(null)
  const onLayout = useCallback(({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    const { width, height } = layout
    setSize((last) => settled(last, { width, height }))
  }, [])
  const hitSlop = useMemo(
    () =>
      touchTargetHitSlop(size?.width ?? MIN_TOUCH_TARGET, size?.height ?? MIN_TOUCH_TARGET, { minimumSlop }),
    [size, minimumSlop]
  )
  return { hitSlop, onLayout }
}
