import { View } from "react-native"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { linesAbroad, reportLines, type WorkbenchReport } from "../rules/reports"

/** Says which computers have not sent their dates just now, how old the shown ones are, and abroad what time it is in China. */
export function ReportLines({
  now,
  reports
}: {
  readonly reports: ReadonlyArray<WorkbenchReport>
  readonly now: number
}) {
  const isPhoneOffline = useIsPhoneOffline()
  const lines = [...linesAbroad(new Date(now)), ...reportLines(reports, isPhoneOffline, now)]
  if (reports.length === 0 || lines.length === 0) return null
  return (
    <AfterAMoment>
      <View className="gap-0.5">
        {lines.map((line) => (
          <AppText key={line} className="text-xs text-foreground-muted">
            {line}
          </AppText>
        ))}
      </View>
    </AfterAMoment>
  )
}
