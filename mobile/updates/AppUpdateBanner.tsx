import { type ReactNode, useEffect } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import Animated, { FadeIn, FadeOut } from "react-native-reanimated"
import Svg, { Circle } from "react-native-svg"
import { showAlert } from "../platform/screen/alerts"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useAppearancePreferences } from "../theme/appearance/appearance"
import { GlassSurface } from "../theme/glass/GlassSurface"
import { SymbolView } from "../theme/icons/SymbolView"
import { joinClasses } from "../theme/joinClasses"
import { OverlayPortal } from "../theme/overlays/OverlayPortal"
import { DecidingView } from "../theme/presses/DecidingView"
import { AppText } from "../theme/text/AppText"
import { SpokenAlert } from "../theme/views/SpokenAlert"
import { appUpdater, useAppUpdateActivity, useAppUpdateState } from "./appUpdates"
import { formatAppUpdateProgress, spokenAppUpdateProgress } from "./appUpdateTexts"
import { useUpdateAnnouncement } from "./updateAnnouncement"

function UpdateCapsule({
  children,
  compact = false
}: {
  /** True if the line ends with a button, which has a margin of its own. */
  readonly compact?: boolean
  readonly children: ReactNode
}) {
  return (
    <GlassSurface accessibilityRole="alert" style={{ borderRadius: 22 }}>
      <View className={joinClasses("min-h-11 flex-row items-center gap-2 pl-3.5", !compact && "pr-4")}>
        {children}
      </View>
    </GlassSurface>
  )
}

const RADIUS = 7
const LENGTH = 2 * Math.PI * RADIUS

function ProgressRing({ progress }: { readonly progress: number }) {
  const colour = useAppearancePreferences().themeVariables["--color-foreground"]
  const circle = { cx: 8, cy: 8, r: RADIUS, fill: "none", stroke: colour, strokeWidth: 2 }
  return (
    <Svg width={16} height={16} style={{ transform: [{ rotate: "-90deg" }] }}>
      <Circle {...circle} strokeOpacity={0.2} />
      <Circle
        {...circle}
        strokeLinecap="round"
        strokeDasharray={LENGTH}
        strokeDashoffset={LENGTH * (1 - progress)}
      />
    </Svg>
  )
}

function DownloadingCapsule({ progress }: { readonly progress: number | null }) {
  const percent = formatAppUpdateProgress(progress)
  return (
    <UpdateCapsule>
      {progress === null ? (
        <ActivityIndicator size={16} colorClassName="accent-icon-muted" />
      ) : (
        <ProgressRing progress={progress} />
      )}
      <SpokenAlert text="正在下载新版本…" />
      <View accessible accessibilityLabel={spokenAppUpdateProgress(progress)} className="flex-row gap-1.5">
        <AppText className="text-sm">{percent === null ? "正在下载新版本…" : "正在下载新版本"}</AppText>
        {percent !== null && (
          <AppText className="text-sm tabular-nums text-foreground-muted">{percent}</AppText>
        )}
      </View>
    </UpdateCapsule>
  )
}

const restart = () =>
  void appUpdater.restartNow({
    onFailure: (text) => showAlert("更新失败", text)
  })

/** The colour of the send button is too dark for a word on a dark surface. */
const IN_THE_DARK = { color: "#d97757" }

function ReadyCapsule() {
  const isDark = useAppearancePreferences().themeAppearance === "dark"
  return (
    <UpdateCapsule compact>
      <SymbolView name="arrow.down.circle" size={16} tintColorClassName="accent-foreground" />
      <AppText className="shrink text-sm">新版本已下载</AppText>
      <SpokenAlert text="新版本已下载" />
      <View className="h-4 w-px bg-border" />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="立即重启"
        onPress={restart}
        className="min-h-11 justify-center px-1 active:opacity-60"
      >
        <AppText className="font-orvel-medium text-sm text-send" style={isDark && IN_THE_DARK}>
          立即重启
        </AppText>
      </Pressable>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="稍后"
        onPress={appUpdater.dismiss}
        className="h-11 w-11 items-center justify-center active:opacity-60"
      >
        <SymbolView name="xmark" size={13} tintColorClassName="accent-icon-muted" />
      </Pressable>
    </UpdateCapsule>
  )
}

/** Tells of a new version of the app, and looks for one while someone is signed in. */
export default function AppUpdateBanner() {
  const { top } = useSafeAreaInsets()
  const { isDismissed, phase } = useAppUpdateState()
  const { isDownloading, progress } = useAppUpdateActivity()
  const announcement = useUpdateAnnouncement()
  useEffect(() => appUpdater.start(), [])

  const shown = (): { readonly key: string; readonly capsule: ReactNode } | null => {
    if (!isDismissed) {
      if (isDownloading || phase === "downloading")
        return { key: "downloading", capsule: <DownloadingCapsule progress={progress} /> }
      if (phase === "ready") return { key: "ready", capsule: <ReadyCapsule /> }
    }
    if (announcement === null) return null
    const capsule = (
      <UpdateCapsule>
        <SymbolView name="checkmark.circle" size={16} tintColorClassName="accent-foreground" />
        <AppText className="shrink text-sm">{announcement}</AppText>
        <SpokenAlert text={announcement} />
      </UpdateCapsule>
    )
    return { key: "announcement", capsule }
  }
  const now = shown()
  if (now === null) return null
  return (
    <OverlayPortal>
      <View
        pointerEvents="box-none"
        className="absolute inset-x-0 items-center px-4"
        style={{ top: top + 72 }}
      >
        <Animated.View
          key={now.key}
          pointerEvents={now.key === "ready" ? "auto" : "none"}
          entering={FadeIn.duration(180)}
          exiting={FadeOut.duration(120)}
        >
          <DecidingView isDeciding={now.key === "ready"} isUnasked>
            {now.capsule}
          </DecidingView>
        </Animated.View>
      </View>
    </OverlayPortal>
  )
}
