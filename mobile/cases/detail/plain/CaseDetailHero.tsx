import { useNavigation } from "@react-navigation/native"
import { Pressable, View } from "react-native"
import { titleBesideComputer } from "../../../connection/caseNames"
import { OrvelWordmark } from "../../../theme/brand/OrvelWordmark"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import type { Case } from "../../data/useCase"

interface PlainCaseHeaderProps {
  readonly of: Case
  readonly online: boolean
  /** Each count is undefined until the computer has sent it. */
  readonly counts: { readonly schedule: number | undefined; readonly conversations: number | undefined }
  readonly onAsk: () => void
}

const countsText = ({ conversations, schedule }: PlainCaseHeaderProps["counts"]): ReadonlyArray<string> => [
  ...(schedule === undefined ? [] : [`${schedule} 项排期`]),
  ...(conversations === undefined ? [] : [`${conversations} 个对话`])
]

/** The case by its name, and the way to its own assistant. */
export function CaseDetailHero({ counts, of, onAsk, online }: PlainCaseHeaderProps) {
  const navigation = useNavigation()
  const { computerLabel, project, ref, stewardThread } = of
  const counted = countsText(counts)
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
          {(project && titleBesideComputer(project)) || of.title}
        </AppText>
        <AppText className="text-sm text-foreground-muted">
          {[computerLabel, online ? "在线同步" : "本机缓存", ...counted].join(" · ")}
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
            {stewardThread === null
              ? "结合本案材料梳理案情、起草文书"
              : ["继续本案专属对话", ...counted].join(" · ")}
          </AppText>
        </View>
        <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />
      </Pressable>
    </View>
  )
}
