import { AppText } from "../theme/text/AppText"
import { relativeTime } from "../theme/time/relativeTime"
import { useNow } from "../theme/time/useNow"
import type { AsOf } from "./asOf"

/** Stands above content that may have changed on its computer: how old it is, and why there is nothing newer. */
export function AsOfNote({ savedAt, why }: AsOf) {
  const time = relativeTime(savedAt, useNow())
  // A reason that comes from the computer ends with "。".
  const reason = why === null ? "" : `${why.replace(/。$/, "")}，`
  return (
    <AppText accessibilityLiveRegion="polite" className="px-4 py-1 text-center text-xs text-foreground-muted">
      {`${reason}显示的是本机保存的内容，${time}更新`}
    </AppText>
  )
}
