import { momentLabel } from "../../theme/time/momentLabel"
import type { KeptForm } from "../papers/paper"

// A lawyer who gives a paper away must know which version the other side gets.

/** How the phone's copy compares with the text on the screen. "unknown" if there is nothing to compare. */
type Version = "same" | "outdated" | "older" | "perhaps older" | "unknown"

/** Copies from earlier versions of the app have no `textVersion`. Of them, only the times can be compared. */
const versionOfCopy = (
  { isOutdated = false, savedAt, textVersion }: KeptForm,
  shown: KeptForm | undefined
): Version => {
  if (isOutdated) return "outdated"
  if (shown === undefined) return "unknown"
  if (textVersion !== undefined) return textVersion === shown.textVersion ? "same" : "older"
  return savedAt < shown.savedAt ? "perhaps older" : "unknown"
}

export interface KeptOffer {
  readonly title: string
  readonly message: string
  readonly accept: string
}

const STANDING: Readonly<Record<Version, string>> = {
  same: "存的，和屏幕上的内容一致；电脑上的可能已经改过。",
  outdated: "的旧稿，电脑上的已经改过。",
  older: "的旧稿，和屏幕上的内容不一样。",
  "perhaps older": "存的，可能是旧稿，不一定和屏幕上的内容一样。",
  unknown: "存的，电脑上的可能已经改过。"
}

/** What the lawyer is asked before she saves or shares the phone's copy in place of the newest one. */
export const keptOffer = (
  copy: KeptForm,
  {
    action,
    madeAs,
    now,
    shown,
    why
  }: {
    readonly action: "save" | "share"
    /** "Word" or "PDF" if the computer has to make the file first. Null for a file that is handed out as it is. */
    readonly madeAs: string | null
    readonly now: number
    /** The text on the screen, where there is one. */
    readonly shown: KeptForm | undefined
    readonly why: string
  }
): KeptOffer => {
  const version = versionOfCopy(copy, shown)
  const verb = action === "save" ? "保存" : "分享"
  const moment = momentLabel(copy.savedAt, now)
  return {
    title: why,
    message: `手机上的${madeAs === null ? "这份文件" : ` ${madeAs} `}是${moment === null ? "以前" : ` ${moment} `}${STANDING[version]}`,
    accept: version === "older" || version === "outdated" ? `仍${verb}旧稿` : `${verb}这一份`
  }
}
