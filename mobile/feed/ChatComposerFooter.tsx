import { AppText } from "../theme/text/AppText"
import { GivesWay } from "../theme/views/GivesWay"

const AI_DISCLAIMER_TEXT = "AI 生成内容仅供参考，不构成法律意见，请律师核验后使用。"

/** The note about AI below every composer. It goes away where there is no room. */
export function ChatComposerFooter() {
  return (
    <GivesWay>
      <AppText
        textBreakStrategy="balanced"
        className="pt-1.5 text-center text-3xs text-foreground-muted web:text-balance"
      >
        {AI_DISCLAIMER_TEXT}
      </AppText>
    </GivesWay>
  )
}
