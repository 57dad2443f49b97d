import { View } from "react-native"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import type { StewardInfoItem } from "../../rules/noticeGroup"
import { withWholeNumbers } from "../../rules/wholeNumbers"
import { CardPill } from "../parts/CardPill"
import { KindBadge } from "../parts/KindBadge"
import { StewardCardSurface } from "../parts/StewardCardSurface"

type StewardInfoCardProps = Pick<
  StewardInfoItem,
  "badge" | "tone" | "caseTitle" | "title" | "detail" | "onOpenCase"
>

/** A single notice, in full. */
export function StewardInfoCard({ badge, caseTitle, detail, onOpenCase, title, tone }: StewardInfoCardProps) {
  return (
    <StewardCardSurface radius={VESKORA_RADIUS.card} contentStyle={{ padding: 14, gap: 8 }}>
      <View className="flex-row items-center gap-2">
        <KindBadge label={badge} tone={tone} />
        {caseTitle !== null && (
          <StewardText size={12.5} color="fgMuted" numberOfLines={1} style={{ flexShrink: 1 }}>
            {caseTitle}
          </StewardText>
        )}
      </View>
      <StewardText size={15} weight="semibold">
        {withWholeNumbers(title)}
      </StewardText>
      {detail !== null && (
        <StewardText size={13} color="fgSecondary">
          {withWholeNumbers(detail)}
        </StewardText>
      )}
      {onOpenCase && (
        <View className="items-end">
          <CardPill label="打开案件" hint={caseTitle} onPress={onOpenCase} />
        </View>
      )}
    </StewardCardSurface>
  )
}
