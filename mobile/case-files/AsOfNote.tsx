import { AppText } from "../theme/text/AppText"
import { relativeTime } from "../theme/time/relativeTime"
import { useNow } from "../theme/time/useNow"
import type { AsOf } from "./asOf"

/** Above what may have changed on its computer since: how old it is, and why nothing newer is there. */
export function AsOfNote({ savedAt, why }: AsOf) {
  const time = relativeTime(savedAt, useNow())
  // A computer says it in a whole sentence.
  const reason = why === null ? "" : `${why.replace(/。$/, "")}，`
  return (
    <AppText accessibilityLiveRegion="polite" className="px-4 py-1 text-center text-xs text-foreground-muted">
      {`${reason}显示的是本机保存的内容，${time}更新`}
    </AppText>
  )
}
