import { type ComponentRef, use, useEffect, useRef } from "react"
import { Pressable, TextInput, View } from "react-native"
import { CaseStewardContext, type CaseStewardProps } from "../../frame/caseSteward"
import { usePageWidth } from "../../frame/pageWidth"
import { GLASS_TAB_BAR, glassTabBarGeometry } from "../../frame/shellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useUniwindTheme } from "../../theme/appearance/appearance"
import { themeColorWithAlpha } from "../../theme/colours/nativeColor"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { oneLine } from "../../theme/text/oneLine"
import { IconButton } from "../../theme/views/IconButton"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import type { DocReader, DocReaderMode } from "./useDocReader"

const SCRIM_HEIGHT = 150
const FOCUS_DELAY_MS = 60
const ABOVE_KEYBOARD = 8

/** How much room a page keeps free at its foot for the bar. */
export const useDocReaderBarInset = (): number => {
  const width = usePageWidth()
  const insets = useSafeAreaInsets()
  return glassTabBarGeometry(width, insets.bottom, insets).bottom + GLASS_TAB_BAR.height + 12
}

function Scrim({ color }: { readonly color: string }) {
  const at = (opacity: number) => themeColorWithAlpha(color, opacity)
  return (
    <View
      pointerEvents="none"
      className="absolute inset-x-0 bottom-0"
      style={{
        height: SCRIM_HEIGHT,
        backgroundImage: `linear-gradient(to bottom, ${at(0)} 0%, ${at(0.82)} 50%, ${at(0.94)} 100%)`
      }}
    />
  )
}

interface BarItemProps {
  readonly symbol: SymbolName
  readonly label: string
  readonly testID: string
  readonly onPress: (() => void) | null
}

function BarItem({ label, onPress, symbol, testID }: BarItemProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={onPress === null}
      testID={testID}
      onPress={() => onPress?.()}
      className={joinClasses(
        "h-[54px] flex-1 items-center justify-center gap-0.5 rounded-[27px] active:opacity-60",
        onPress === null && "opacity-35"
      )}
    >
      <SymbolView name={symbol} size={22} tintColorClassName="accent-foreground" />
      <AppText allowFontScaling={false} numberOfLines={1} className="font-orvel-medium text-[12px]">
        {label}
      </AppText>
    </Pressable>
  )
}

const countText = ({ matchCount, matchIndex, query }: DocReader["bar"], isCutShort: boolean): string => {
  if (query.trim() === "") return ""
  if (matchCount === 0 && isCutShort) return "开头没有"
  return matchCount === 0 ? "没找到" : `${matchIndex + 1} / ${matchCount}`
}

function StepButton({
  label,
  onPress,
  symbol
}: {
  readonly label: string
  readonly symbol: SymbolName
  readonly onPress: (() => void) | null
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={onPress === null}
      onPress={() => onPress?.()}
      className={joinClasses(
        "h-11 w-11 items-center justify-center rounded-full active:opacity-60",
        onPress === null && "opacity-30"
      )}
    >
      <SymbolView name={symbol} size={20} tintColorClassName="accent-foreground" />
    </Pressable>
  )
}

function FindField({ isCutShort, reader }: Pick<DocReaderBarProps, "isCutShort" | "reader">) {
  const colours = useUniwindTheme()
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  const { matchCount, onQueryChange, onStep, query } = reader
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), FOCUS_DELAY_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <View className="flex-1 flex-row items-center pr-1.5 pl-4">
      {query === "" ? (
        <SymbolView name="magnifyingglass" size={20} tintColorClassName="accent-icon-muted" />
      ) : (
        // Takes the place of the magnifying glass: a narrow phone has no room for both beside the words.
        <View className="-mr-2 -ml-4">
          <IconButton
            icon="xmark.circle.fill"
            size={20}
            tint="accent-icon-muted"
            label="清空搜索"
            onPress={() => {
              onQueryChange("")
              field.current?.focus()
            }}
          />
        </View>
      )}
      <TextInput
        ref={field}
        testID="doc-find-input"
        accessibilityLabel="在这份文书里找"
        placeholder="在这份文书里找"
        placeholderTextColor={colours["--color-placeholder"]}
        value={query}
        onChangeText={(text) => onQueryChange(oneLine(text))}
        autoCorrect={false}
        returnKeyType="search"
        // On a phone that lies on its side, Android would cover the paper with a field of its own.
        disableFullscreenUI
        submitBehavior="submit"
        onSubmitEditing={() => onStep(1)}
        allowFontScaling={false}
        className="ml-2 h-11 min-w-0 flex-1 font-sans text-[15px] text-foreground outline-none"
      />
      <AppText
        allowFontScaling={false}
        accessibilityLiveRegion="polite"
        className="mx-1 text-[12px] text-foreground-muted tabular-nums"
      >
        {countText(reader, isCutShort)}
      </AppText>
      <StepButton label="上一处" symbol="chevron.up" onPress={matchCount > 0 ? () => onStep(-1) : null} />
      <StepButton label="下一处" symbol="chevron.down" onPress={matchCount > 0 ? () => onStep(1) : null} />
    </View>
  )
}

interface DocReaderBarProps {
  readonly reader: DocReader["bar"]
  /** False for a file that is no pleading: there is nothing to find or to pick. */
  readonly canRead: boolean
  /** True if only the beginning of the document is on the phone. */
  readonly isCutShort: boolean
  /** Begins a question about the document. Null while that is not possible. */
  readonly onAsk: (() => void) | null
  readonly onShare: (() => void) | null
  readonly scrimColor: string
  /** Null where the case is not known. */
  readonly steward: CaseStewardProps | null
}

/** The bar at the foot of a document: search it, copy a part of it, ask about it, share it. */
export function DocReaderBar(props: DocReaderBarProps) {
  const { canRead, isCutShort, onAsk, onShare, reader, scrimColor, steward } = props
  const drawSteward = use(CaseStewardContext)
  const width = usePageWidth()
  const insets = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const { bottom, left, right } = glassTabBarGeometry(width, insets.bottom, insets)
  const { gap, height } = GLASS_TAB_BAR
  const mode = canRead ? reader.mode : "read"
  const turnTo = (next: DocReaderMode) => (canRead ? () => reader.onModeChange(next) : null)
  return (
    <View pointerEvents="box-none" className="absolute inset-x-0 bottom-0">
      <Scrim color={scrimColor} />
      <View
        pointerEvents="box-none"
        className="flex-row items-center"
        style={{
          marginLeft: left,
          marginRight: right,
          marginBottom: keyboardHeight > 0 ? keyboardHeight + ABOVE_KEYBOARD : bottom,
          gap,
          height
        }}
      >
        <GlassSurface className="h-full flex-1 flex-row" style={{ borderRadius: height / 2 }}>
          {mode === "read" && (
            <View className="flex-1 flex-row p-1">
              <BarItem symbol="magnifyingglass" label="找" testID="doc-bar-find" onPress={turnTo("find")} />
              <BarItem symbol="doc.on.doc" label="摘一段" testID="doc-bar-pick" onPress={turnTo("pick")} />
              <BarItem symbol="bubble.left" label="问这份" testID="doc-bar-ask" onPress={onAsk} />
              <BarItem symbol="point.3.connected" label="分享" testID="doc-bar-share" onPress={onShare} />
            </View>
          )}
          {mode === "find" && <FindField reader={reader} isCutShort={isCutShort} />}
          {mode === "pick" && (
            <View className="flex-1 flex-row items-center justify-center gap-1.5">
              <SymbolView name="doc.on.doc" size={18} tintColorClassName="accent-icon-muted" />
              <AppText allowFontScaling={false} className="text-[14px] text-foreground-muted">
                点一段，复制下来
              </AppText>
            </View>
          )}
        </GlassSurface>
        {mode === "read" ? (
          steward && drawSteward(steward)
        ) : (
          <GlassSurface style={{ width: height, height, borderRadius: height / 2 }}>
            <Pressable
              accessibilityRole="button"
              testID="doc-bar-done"
              onPress={() => reader.onModeChange("read")}
              className="flex-1 items-center justify-center active:opacity-60"
            >
              <AppText allowFontScaling={false} className="font-orvel-semibold text-[14px]">
                完成
              </AppText>
            </Pressable>
          </GlassSurface>
        )}
      </View>
    </View>
  )
}
