/** What a steward puts before a proposal, and asks for after it: the card's buttons say both. */
const PROPOSAL =
  /^(?:拟加日程|拟改日程|拟更新日程|拟加提醒|拟改提醒|拟设提醒|拟建档|拟发话术|拟请款|拟记录|拟新建任务)[：:]\s*/
/** No button says this where the card is only named. */
const CANCELLED = /^拟(?=取消)/
const REQUEST = /[，,]\s*(?:待您确认|请您确认|待确认)[。.]?$/

/** Only what is proposed. */
export const cleanStewardCardTitle = (title: string): string => {
  const whole = title.trim()
  return whole.replace(PROPOSAL, "").replace(CANCELLED, "").replace(REQUEST, "").trim() || whole
}
