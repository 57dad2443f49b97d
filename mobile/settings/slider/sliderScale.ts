/** The values that a slider stops at. These rules run where the finger is followed, so each is a worklet. */
export interface SliderScale {
  readonly min: number
  readonly max: number
  readonly step: number
}

const clampFraction = (fraction: number): number => {
  "worklet"
  return Math.min(1, Math.max(0, fraction))
}

export const fractionOfValue = ({ max, min }: SliderScale, value: number): number => {
  "worklet"
  return clampFraction((value - min) / (max - min))
}

export const valueAtFraction = ({ max, min, step }: SliderScale, fraction: number): number => {
  "worklet"
  const steps = Math.round((fraction * (max - min)) / step)
  return Math.min(max, Math.max(min, steps * step + min))
}

/** The thumb's middle follows the finger, so the ends lie half a thumb inside the edges. */
export const fractionAt = (x: number, width: number, thumbSize: number): number => {
  "worklet"
  const way = width - thumbSize
  return way <= 0 ? 0 : clampFraction((x - thumbSize / 2) / way)
}
