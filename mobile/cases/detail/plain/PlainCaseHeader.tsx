import { useNavigation } from "@react-navigation/native"
import { Pressable, View } from "react-native"
import { OrvelWordmark } from "../../../theme/brand/OrvelWordmark"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import type { Case } from "../../data/useCase"

interface PlainCaseHeaderProps {
  readonly of: Case
  readonly online: boolean
  readonly scheduleCount: number
  readonly onAsk: () => void
}

const stewardText = ({ of, scheduleCount }: Pick<PlainCaseHeaderProps, "of" | "scheduleCount">): string =>
  of.stewardThread === null
    ? "结合本案材料梳理案情、起草文书"
    : `继续本案专属对话 · ${scheduleCount} 项排期 · ${of.conversations.length} 个对话`

/** The case by its name, and the way to its own assistant. */
export function PlainCaseHeader({ of, onAsk, online, scheduleCount }: PlainCaseHeaderProps) {
  const navigation = useNavigation()
  const { computerLabel, conversations, ref, stewardThread, title } = of
  const counts = `${scheduleCount} 项排期 · ${conversations.length} 个对话`
  const openSteward = () => {
    if (stewardThread === null) onAsk()
    else {
      navigation.navigate("Thread", {
        environmentId: ref.environmentId,
        threadId: stewardThread.id,
        from: "list"
      })
    }
  }
  return (
    <View className="gap-3 px-4 pt-1">
      <View className="gap-1">
        <AppText
          accessibilityRole="header"
          aria-level={1}
          numberOfLines={2}
          className="font-orvel-bold text-2xl"
        >
          {title}
        </AppText>
        <AppText className="text-sm text-foreground-muted">
          {`${computerLabel} · ${online ? "在线同步" : "本机缓存"} · ${counts}`}
        </AppText>
      </View>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="打开本案律助"
        onPress={openSteward}
        className="min-h-16 flex-row items-center gap-3 rounded-[20px] bg-card px-4 py-3 active:opacity-70"
      >
        <OrvelWordmark height={34} />
        <View className="min-w-0 flex-1 gap-0.5">
          <AppText className="font-orvel-bold text-base">本案律助</AppText>
          <AppText numberOfLines={2} className="text-sm text-foreground-muted">
            {stewardText({ of, scheduleCount })}
          </AppText>
        </View>
        <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />
      </Pressable>
    </View>
  )
}
