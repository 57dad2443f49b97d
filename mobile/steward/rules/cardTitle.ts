/** Words around a proposal, such as "拟加日程：" and "，待您确认". The card's buttons already say them. */
const PROPOSAL =
  /^(?:拟加日程|拟改日程|拟更新日程|拟加提醒|拟改提醒|拟设提醒|拟建档|拟发话术|拟请款|拟记录|拟新建任务)[：:]\s*/
/** Only "拟" goes: where a list shows just the title, no button says "取消". */
const CANCELLED = /^拟(?=取消)/
const REQUEST = /[，,]\s*(?:待您确认|请您确认|待确认)[。.]?$/

/** "拟加日程：张三案开庭，待您确认" becomes "张三案开庭". */
export const cleanStewardCardTitle = (title: string): string => {
  const whole = title.trim()
  return whole.replace(PROPOSAL, "").replace(CANCELLED, "").replace(REQUEST, "").trim() || whole
}
