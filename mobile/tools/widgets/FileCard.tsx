import { View } from "react-native"
import { CaseFileTypeIcon } from "../../docket/files/CaseFileTypeIcon"
import { AppText } from "../../theme/text/AppText"
import { Card } from "../../theme/views/Card"

/** The file that all on the screen is about. */
export function FileCard({ name, subtitle }: { readonly name: string; readonly subtitle?: string | null }) {
  return (
    <Card className="flex-row items-center gap-3.5 p-4">
      <CaseFileTypeIcon name={name} size={30} />
      <View className="min-w-0 flex-1 gap-0.5">
        <AppText numberOfLines={2} className="font-orvel-medium text-base">
          {name}
        </AppText>
        {!!subtitle && (
          <AppText numberOfLines={2} className="text-sm text-foreground-muted">
            {subtitle}
          </AppText>
        )}
      </View>
    </Card>
  )
}
