/** How much larger something is drawn, and how far its middle is from the middle of its frame. */
export interface Zoom {
  readonly scale: number
  readonly x: number
  readonly y: number
}

export const WHOLE: Zoom = { scale: 1, x: 0, y: 0 }

const LARGEST = 8

const within = (value: number, most: number) => {
  "worklet"
  return most === 0 ? 0 : Math.min(most, Math.max(-most, value))
}

interface Frame {
  readonly width: number
  readonly height: number
}

/** Limits how far the contents are moved: once enlarged, they always cover their frame. */
export const kept = ({ scale, x, y }: Zoom, { height, width }: Frame): Zoom => {
  "worklet"
  return {
    scale,
    x: within(x, ((scale - 1) * width) / 2),
    y: within(y, ((scale - 1) * height) / 2)
  }
}

/** Zooms around a point of the frame: what lies there stays there. `point` is counted from the frame's upper left corner. */
export const zoomedAt = (
  { scale, x, y }: Zoom,
  factor: number,
  point: { readonly x: number; readonly y: number },
  frame: Frame
): Zoom => {
  "worklet"
  const next = Math.min(LARGEST, Math.max(1, scale * factor))
  const grown = next / scale
  const fromMiddle = { x: point.x - frame.width / 2, y: point.y - frame.height / 2 }
  return kept(
    {
      scale: next,
      x: fromMiddle.x - (fromMiddle.x - x) * grown,
      y: fromMiddle.y - (fromMiddle.y - y) * grown
    },
    frame
  )
}
