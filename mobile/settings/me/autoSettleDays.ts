/** Null: conversations are put away only by hand. */
export const formatAutoSettleDaysValue = (days: number | null): string =>
  days === null ? "已关闭" : `${days} 天后`

/** A whole number within the bounds, or null. */
export const parseAutoSettleDaysDraft = (text: string, min: number, max: number): number | null => {
  const days = /^[0-9]+$/.test(text.trim()) ? Number(text) : NaN
  return days >= min && days <= max ? days : null
}
