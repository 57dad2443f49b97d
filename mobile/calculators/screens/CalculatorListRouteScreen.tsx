import { useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { ScrollView } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { AppText } from "../../theme/text/AppText"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { PAGE_WIDTH } from "../../theme/views/Screen"
import { CALCULATOR_SCENES } from "../sceneRegistry"
import { loadScreensAhead } from "./loadScreensAhead"

export default function CalculatorListRouteScreen() {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  useEffect(loadScreensAhead, [])
  return (
    <ScrollView
      className="flex-1 bg-screen"
      contentContainerClassName={`${PAGE_WIDTH} gap-3 px-4 pt-2`}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
    >
      <RowGroup title="选一个场景">
        {CALCULATOR_SCENES.map(({ id, label, description, symbol }) => (
          <LinkRow
            key={id}
            icon={symbol}
            label={label}
            description={description}
            onPress={() => navigation.navigate("CalculatorScene", { scene: id })}
          />
        ))}
      </RowGroup>
      <AppText className="px-2 text-sm text-foreground-muted">
        结果仅供测算参考，法律依据与参数版本在明细页。
      </AppText>
    </ScrollView>
  )
}
