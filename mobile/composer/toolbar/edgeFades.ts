/** In points. A row that scrolls by less hides nothing. */
const HIDDEN_ENOUGH = 4

export interface RowMeasures {
  readonly contentWidth: number
  readonly offsetX: number
  readonly viewportWidth: number
}

export interface EdgeFades {
  readonly left: boolean
  readonly right: boolean
}

/** On which sides of a row that scrolls there is more to see. In points. */
export const edgeFades = ({ contentWidth, offsetX, viewportWidth }: RowMeasures): EdgeFades => {
  const furthest = Math.max(0, contentWidth - viewportWidth)
  return { left: offsetX > HIDDEN_ENOUGH, right: offsetX < furthest - HIDDEN_ENOUGH }
}
