import { View } from "react-native"
import { StewardLook } from "../../theme/steward/StewardLook"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { StewardDoingCard } from "../cards/small/StewardDoingCard"
import { StewardInfoCard } from "../cards/small/StewardInfoCard"
import { StewardInfoGroupCard } from "../cards/small/StewardInfoGroupCard"
import { StewardAvatar, stewardButtonRing } from "../face/StewardAvatar"
import { StewardBadge } from "../face/StewardBadge"
import { StewardSky } from "../look/StewardSky"

const nothing = () => undefined

const notice = (id: string, title: string, detail: string | null, caseTitle: string, tone = "neutral") => ({
  id,
  badge: tone === "danger" ? "期限预警" : "有个发现",
  tone,
  title,
  detail,
  caseTitle,
  onOpenCase: nothing,
  onDismiss: nothing
})

const NOTICES = [
  notice("car", "贺临川的车上周办了抵押", "可能在转移财产，建议尽快保全", "周砚秋诉贺临川民间借贷"),
  notice("lawyer", "对方换了律师", "送达地址要重新确认", "周砚秋诉贺临川民间借贷"),
  notice("proof", "举证期限还有 2 天", null, "林知夏与栎岸餐饮劳动争议", "danger"),
  notice("report", "检测报告少了一页", "第 3 页没有扫进来", "澄屿云仓诉万榆建材买卖合同")
]

const FACES = [
  { size: 36, count: 0, active: true },
  { size: 46, count: 3, active: true },
  { size: 72, count: 120, active: false }
]

/** The steward's picture, and the small cards that ask for no decision. */
export function StewardSection() {
  const { dark } = useStewardPalette()
  return (
    <StewardLook>
      <View className="gap-4 p-4">
        <StewardSky />
        <View className="flex-row items-center gap-6">
          {FACES.map(({ count, ...face }) => (
            <View key={face.size}>
              <StewardAvatar {...face} halo dark={dark} avatarUrl={null} ring={stewardButtonRing(dark)} />
              <StewardBadge count={count} />
            </View>
          ))}
        </View>
        <StewardDoingCard
          title="比对三份承重检测报告"
          progress={{ done: 2, total: 5 }}
          metaLeft="澄屿云仓诉万榆建材买卖合同"
        />
        <StewardDoingCard isQueued title="打卡汇总的质证意见" metaLeft="林知夏与栎岸餐饮劳动争议" />
        {NOTICES.slice(1, 3).map((item) => (
          <StewardInfoCard key={item.id} {...item} />
        ))}
        <StewardInfoGroupCard items={NOTICES} />
        <StewardInfoGroupCard defaultCollapsed fullWidth items={NOTICES} />
      </View>
    </StewardLook>
  )
}
