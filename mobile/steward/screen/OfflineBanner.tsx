import { useAtomValue } from "@effect/atom-react/Hooks"
import { PHONE_OFFLINE, REPLACED } from "@quarnix/client-runtime/connection/presentation"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { Pressable, View } from "react-native"
import { useIsTakenOver } from "../../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { relativeTime } from "../../theme/time/relativeTime"
import { useNow } from "../../theme/time/useNow"
import { useMendConnection } from "../../thread/useMendConnection"
import { assistantAtom, refreshAssistant } from "../data/assistantAtom"
import { stewardReachAtom, stewardSilenceAtom } from "../data/stewardCells"
import type { StewardDesk } from "../desk/stewardDesk"
import { BANNER_TEXT, useStewardRoom } from "../desk/useStewardRoom"
import { StewardText } from "../look/StewardText"

const HOUR_MS = 3_600_000

/** How old the shown answer is. Empty within the first hour, when that does not matter. */
const useAge = (environmentId: string): string => {
  const now = useNow()
  const fetchedAt = useAtomValue(assistantAtom(environmentId), (known) => known.fetchedAt)
  return fetchedAt !== null && now - Date.parse(fetchedAt) >= HOUR_MS
    ? `（${relativeTime(fetchedAt, now)}）`
    : ""
}

/** Says that the screen may be out of date, and how old its content is. */
export function OfflineBanner({ desk }: { readonly desk: StewardDesk }) {
  const { environmentId } = desk
  const palette = useStewardPalette()
  const { bannerTop } = useStewardRoom(desk)
  const { offlineSync } = useAtomValue(stewardReachAtom(environmentId))
  const isFailing = useAtomValue(stewardSilenceAtom(environmentId)) === "failing"
  const isPhoneOffline = useIsPhoneOffline()
  const isTakenOver = useIsTakenOver(environmentId)
  const reconnect = useMendConnection(EnvironmentId.make(environmentId))
  const shown = `显示上次同步内容${useAge(environmentId)}`
  const away = offlineSync ? "电脑未在线" : "电脑端暂未连接"
  const absence = isPhoneOffline
    ? `${PHONE_OFFLINE} · ${shown}`
    : `${isTakenOver ? REPLACED : away} · 当前${shown}`
  const text = isFailing
    ? `没有取到最新内容 · 当前${shown}`
    : `${absence}${offlineSync ? "，可离线留言和处理卡片" : ""}`
  const hasButton = isFailing || !isPhoneOffline
  return (
    <View
      pointerEvents="box-none"
      style={{ position: "absolute", top: bannerTop, left: 16, right: 16, alignItems: "center" }}
    >
      <View
        accessibilityLiveRegion="polite"
        className="min-h-11 max-w-full flex-row items-center gap-2"
        style={{
          paddingLeft: 14,
          paddingRight: hasButton ? 4 : 14,
          borderRadius: VESKORA_RADIUS.pill,
          borderWidth: 1,
          borderColor: palette.glassBorder,
          backgroundColor: palette.modalBg,
          boxShadow: palette.dark ? "0 4px 14px rgba(0,0,0,0.3)" : "0 4px 14px rgba(15,23,42,0.08)"
        }}
      >
        <StewardText
          size={BANNER_TEXT.size}
          color="fgSecondary"
          numberOfLines={BANNER_TEXT.lines}
          style={{ flexShrink: 1 }}
        >
          {text}
        </StewardText>
        {hasButton && (
          <Pressable
            accessibilityRole="button"
            onPress={isFailing ? () => void refreshAssistant(environmentId) : reconnect}
            className="min-h-11 min-w-11 items-center justify-center px-2 active:opacity-60"
          >
            <StewardText size={13} weight="semibold" color="signal">
              {isFailing ? "重试" : isTakenOver ? "切换" : "重连"}
            </StewardText>
          </Pressable>
        )}
      </View>
    </View>
  )
}
