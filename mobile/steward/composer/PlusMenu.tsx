import { useAtomValue } from "@effect/atom-react/Hooks"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { stewardReachAtom } from "../data/stewardCells"
import { openPrompts, patrolFromDesk } from "../desk/deskPresses"
import type { StewardDesk } from "../desk/stewardDesk"
import { StewardText } from "../look/StewardText"
import { PRACTICE_CATEGORY_COUNT } from "../prompts/practicePrompts"
import type { StewardInput } from "./useStewardInput"

interface PlusMenuRowProps {
  readonly icon: SymbolName
  readonly title: string
  readonly subtitle: string
  readonly disabled?: boolean
  readonly onPress: () => void
}

function PlusMenuRow({ disabled = false, icon, onPress, subtitle, title }: PlusMenuRowProps) {
  const palette = useStewardPalette()
  return (
    <Pressable
      accessibilityRole="menuitem"
      accessibilityLabel={title}
      accessibilityHint={subtitle}
      disabled={disabled}
      onPress={onPress}
      className="min-h-14 flex-row items-center gap-3 rounded-2xl px-2.5 py-2 active:opacity-60"
      style={{ opacity: disabled ? 0.42 : 1 }}
    >
      <View
        className="h-9 w-9 items-center justify-center rounded-full"
        style={{ backgroundColor: palette.signalSoft }}
      >
        <SymbolView name={icon} size={17} tintColor={palette.signal} />
      </View>
      <View className="min-w-0 flex-1">
        <StewardText size={14.5} weight="medium">
          {title}
        </StewardText>
        <StewardText size={12} color="fgMuted">
          {subtitle}
        </StewardText>
      </View>
    </Pressable>
  )
}

interface PlusMenuProps {
  readonly desk: StewardDesk
  readonly input: StewardInput
  /** Called before what was chosen begins. */
  readonly onClose: () => void
}

/** The menu for photos, files and ready-made requests. */
export function PlusMenu({ desk, input, onClose }: PlusMenuProps) {
  const { reachable, v2 } = useAtomValue(stewardReachAtom(desk.environmentId))
  const palette = useStewardPalette()
  const closing = (act: () => void) => () => {
    onClose()
    act()
  }
  return (
    <View
      accessibilityRole="menu"
      className="max-w-full self-start"
      style={{
        width: 262,
        padding: 6,
        borderRadius: VESKORA_RADIUS["4xl"],
        borderWidth: 1,
        borderColor: palette.modalBorder,
        backgroundColor: palette.modalBg,
        boxShadow: palette.dark ? "0 12px 32px rgba(0,0,0,0.45)" : "0 12px 32px rgba(15,23,42,0.14)"
      }}
    >
      <PlusMenuRow
        icon="camera"
        title="拍传票 / 卷宗"
        subtitle="拍照传给电脑自动提取日期与要点"
        onPress={closing(input.pickCamera)}
      />
      <PlusMenuRow
        icon="paperclip"
        title="选文件 / 导入资料"
        subtitle="导入合同 PDF、Word 或微信存下的文件"
        onPress={closing(input.pickFiles)}
      />
      <PlusMenuRow
        icon="photo"
        title="从相册选图"
        subtitle="从手机相册选聊天截图或证据照片"
        onPress={closing(input.pickLibrary)}
      />
      <PlusMenuRow
        icon="sparkles"
        title="常办与提示词库"
        subtitle={`${PRACTICE_CATEGORY_COUNT} 类执业场景，填两字直接发`}
        onPress={closing(() => openPrompts(desk))}
      />
      <PlusMenuRow
        icon="arrow.clockwise"
        title="现在盘一遍在办案"
        subtitle={v2 ? "同步检查今日开庭、期限与未回消息" : "升级电脑端梧岚后可用"}
        disabled={!v2 || !reachable}
        onPress={closing(() => patrolFromDesk(desk))}
      />
    </View>
  )
}
