import { Pressable, View } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { Card } from "../theme/views/Card"

/** Shown while no computer is paired, and leads to pairing one. */
export function NoComputers({ onAdd }: { readonly onAdd: () => void }) {
  return (
    <Card>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="添加电脑"
        onPress={onAdd}
        className="items-center gap-3 px-5 py-7 active:bg-subtle"
      >
        <View className="h-11 w-11 items-center justify-center rounded-xl bg-subtle">
          <SymbolView
            name="point.3.connected.trianglepath.dotted"
            size={20}
            tintColorClassName="accent-icon-muted"
          />
        </View>
        <AppText className="text-center text-sm text-foreground-muted">
          尚未连接电脑。{"\n"}点击 <AppText className="font-orvel-bold text-sm text-foreground">+</AppText>{" "}
          添加。
        </AppText>
      </Pressable>
    </Card>
  )
}
