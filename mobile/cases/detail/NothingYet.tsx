import { ActivityIndicator, View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { Button } from "../../theme/views/Button"
import type { CaseDetail } from "../data/useCaseDetail"

/** In place of a part of a case of which the phone knows nothing yet: that it is coming, or why not. */
export function NothingYet({
  loadingText,
  online,
  source
}: {
  readonly source: CaseDetail<unknown>
  readonly loadingText: string
  /** A computer that is away cannot be asked again. */
  readonly online: boolean
}) {
  const { error, loading, refresh } = source
  if (!loading && error === null) return null
  return (
    <AfterAMoment>
      <View className="items-center gap-4 px-8 py-12">
        {loading && <ActivityIndicator colorClassName="accent-icon-muted" />}
        <AppText className="text-center text-base text-foreground-muted">
          {loading ? loadingText : error}
        </AppText>
        {!loading && <Button label="重试" look="quiet" disabled={!online} onPress={() => void refresh()} />}
      </View>
    </AfterAMoment>
  )
}
