import { useAtomValue } from "@effect/atom-react/Hooks"
import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { Pressable, View } from "react-native"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { useMendConnection } from "../../thread/useMendConnection"
import { stewardReachAtom } from "../data/stewardCells"
import type { StewardDesk } from "../desk/stewardDesk"
import { useStewardRoom } from "../desk/useStewardRoom"
import { StewardText } from "../look/StewardText"
import { useStewardPalette } from "../look/stewardPalette"
import { VESKORA_RADIUS } from "../look/tokens"

/** Says that what is shown is not of this moment. */
export function OfflineBanner({ desk }: { readonly desk: StewardDesk }) {
  const { environmentId } = desk
  const { offlineSync } = useAtomValue(stewardReachAtom(environmentId))
  const palette = useStewardPalette()
  const away = `${offlineSync ? "电脑未在线" : "电脑端暂未连接"} · 当前`
  const isPhoneOffline = useIsPhoneOffline()
  const absence = isPhoneOffline ? `${PHONE_OFFLINE} · ` : away
  const reconnect = useMendConnection(EnvironmentId.make(environmentId))
  return (
    <View
      pointerEvents="box-none"
      style={{
        position: "absolute",
        top: useStewardRoom(desk).bannerTop,
        left: 16,
        right: 16,
        alignItems: "center"
      }}
    >
      <View
        accessibilityLiveRegion="polite"
        className="min-h-11 max-w-full flex-row items-center gap-2"
        style={{
          paddingLeft: 14,
          paddingRight: isPhoneOffline ? 14 : 4,
          borderRadius: VESKORA_RADIUS.pill,
          borderWidth: 1,
          borderColor: palette.glassBorder,
          backgroundColor: palette.modalBg,
          boxShadow: palette.dark ? "0 4px 14px rgba(0,0,0,0.3)" : "0 4px 14px rgba(15,23,42,0.08)"
        }}
      >
        <StewardText size={12.5} color="fgSecondary" numberOfLines={2} style={{ flexShrink: 1 }}>
          {`${absence}显示上次同步内容${offlineSync ? "，可离线留言和处理卡片" : ""}`}
        </StewardText>
        {!isPhoneOffline && (
          <Pressable
            accessibilityRole="button"
            onPress={reconnect}
            className="min-h-11 min-w-11 items-center justify-center px-2 active:opacity-60"
          >
            <StewardText size={13} weight="semibold" color="signal">
              重连
            </StewardText>
          </Pressable>
        )}
      </View>
    </View>
  )
}
