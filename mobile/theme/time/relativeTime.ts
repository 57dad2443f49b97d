/** How long ago a date-time text was, as lists say it. What cannot be read, or lies ahead, is "刚刚". */
export const relativeTime = (time: string, now: number): string => {
  const seconds = Math.floor((now - Date.parse(time)) / 1000)
  if (!(seconds >= 60)) return "刚刚"
  const minutes = Math.floor(seconds / 60)
  if (minutes < 60) return `${minutes}分钟前`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours}小时前` : `${Math.floor(hours / 24)}天前`
}
