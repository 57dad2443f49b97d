import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEffect, useState } from "react"
import { Pressable, StyleSheet, View } from "react-native"
import { changedPart } from "../../composer/editor/changedPart"
import { ComposerEditor } from "../../composer/editor/ComposerEditor"
import { showAlert } from "../../platform/screen/alerts"
import { onBack } from "../../platform/screen/backButton"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { READING_WIDTH } from "../../theme/views/Screen"
import { useIsFlat } from "../../theme/views/useIsFlat"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { needsNewerComputer, SENDING, STOPPING, stopSteward, useIsBusy } from "../chat/pressing"
import { stewardReachAtom, useSaid } from "../data/stewardCells"
import { returnToChat } from "../desk/deskPresses"
import { changeDesk, holdField, type StewardDesk, useDesk } from "../desk/stewardDesk"
import { stewardComposerKeyboardLayout } from "../look/composerLayout"
import { StewardText } from "../look/StewardText"
import { useStewardTextScale } from "../look/textScale"
import { AttachmentChips } from "./AttachmentChips"
import { composerAction } from "./composerAction"
import { ComposerActionButton } from "./ComposerActionButton"
import { DictationPill } from "./DictationPill"
import { PlusMenu } from "./PlusMenu"
import type { Dictation } from "./useDictation"
import { useStewardInput } from "./useStewardInput"

const LONGEST_TEXT = 4000
const PLACEHOLDER = "跟律师助理说…"

/** What is pasted into a full field loses its end, and the last lines of a judgment say by when to appeal. */
const tellIfFull = (before: string, text: string): void => {
  if (text.length < LONGEST_TEXT || changedPart(before, text).written.length <= 1) return
  showAlert(
    "内容太长",
    `这里最多写 ${LONGEST_TEXT} 字，再多的放不进来。长的文书可以点左边的 ＋，作为文件发送。`,
    [{ text: "好" }]
  )
}

interface StewardComposerProps {
  readonly desk: StewardDesk
  readonly dictation: Dictation
}

/** Fades out what scrolls below the composer. */
function Fog({ height }: { readonly height: number }) {
  const { skyBottom } = useStewardPalette()
  const clear = `${skyBottom}00`
  const veil = `linear-gradient(to bottom, ${clear} 0%, ${skyBottom}42 35%, ${skyBottom}b8 68%, ${skyBottom}f0 88%, ${skyBottom} 100%)`
  return (
    <View pointerEvents="none" style={{ position: "absolute", left: 0, right: 0, bottom: -28 }}>
      <View style={{ height: 20, backgroundImage: veil }} />
      <View style={{ height: height + 28, backgroundColor: skyBottom }} />
    </View>
  )
}

/** The field for writing to the steward. It floats over every page. On pages beside the conversation, it only leads there. */
export function StewardComposer({ desk, dictation }: StewardComposerProps) {
  const { environmentId } = desk
  const isChat = useDesk(desk, "tab") === "chat"
  const input = useStewardInput(desk)
  const { reachable, v2 } = useAtomValue(stewardReachAtom(environmentId))
  const running = useSaid(environmentId, "conversationStatus") === "running"
  const sending = useIsBusy(environmentId, SENDING)
  const stopping = useIsBusy(environmentId, STOPPING)
  const palette = useStewardPalette()
  const scale = useStewardTextScale()
  const insets = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const isFlat = useIsFlat()
  const [isMenuOpen, setIsMenuOpen] = useState(false)
  // Set when the field is pressed on another page: the conversation then opens with the keyboard.
  const [isWriting, setIsWriting] = useState(false)
  const [height, setHeight] = useState<number | null>(null)
  const { closedBottom, stickyOffset } = stewardComposerKeyboardLayout({ safeAreaBottom: insets.bottom })
  const jumpToChat = () => returnToChat(desk)
  const closeMenu = () => setIsMenuOpen(false)

  // The menu closes when another page opens. Opened on that page, it leads to the conversation and stays open.
  const [menuPage, setMenuPage] = useState(isChat)
  if (menuPage !== isChat) {
    setMenuPage(isChat)
    if (!isChat) setIsMenuOpen(false)
  }
  useEffect(
    () =>
      isMenuOpen
        ? onBack(() => {
            setIsMenuOpen(false)
            return true
          })
        : undefined,
    [isMenuOpen]
  )

  const toggleMenu = () => {
    desk.parts.field?.blur()
    if (!isChat) jumpToChat()
    setIsMenuOpen(!isMenuOpen)
  }
  const action = composerAction({
    text: input.text,
    attachments: input.attachments,
    isPicking: input.isPicking,
    online: reachable,
    running,
    sending,
    stopping,
    isChat,
    dictation: dictation.phase.kind
  })

  return (
    <View
      pointerEvents="box-none"
      style={[StyleSheet.absoluteFill, { bottom: Math.max(0, keyboardHeight - stickyOffset.opened) }]}
    >
      {isMenuOpen && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="收起快捷菜单"
          onPress={closeMenu}
          style={StyleSheet.absoluteFill}
        />
      )}
      <Fog height={Math.max(closedBottom + 36, height === null ? closedBottom + 42 : height - 8)} />
      <View
        pointerEvents="box-none"
        className={READING_WIDTH}
        onLayout={({ nativeEvent }) => {
          if (isMenuOpen) return
          const measured = Math.ceil(nativeEvent.layout.height)
          setHeight(measured)
          changeDesk(desk, { composerHeight: measured })
        }}
        style={{ marginTop: "auto", gap: 8, paddingHorizontal: 15, paddingBottom: closedBottom }}
      >
        <DictationPill phase={dictation.phase} onCancel={dictation.cancel} onFinish={dictation.toggle} />
        <AttachmentChips
          attachments={input.attachments}
          isPicking={input.isPicking}
          onGiveUp={input.giveUpPicking}
          onRemove={input.remove}
        />
        {isMenuOpen && <PlusMenu desk={desk} input={input} onClose={closeMenu} />}
        <View
          className="flex-row items-end gap-1.5"
          style={{
            minHeight: 50,
            padding: 5,
            borderRadius: 25,
            borderWidth: 1,
            borderColor: palette.composerBorder,
            backgroundColor: palette.composerBg,
            boxShadow: palette.dark ? "0 6px 20px rgba(0,0,0,0.32)" : "0 6px 20px rgba(15,23,42,0.08)"
          }}
        >
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="添加附件或指令"
            aria-expanded={isMenuOpen}
            hitSlop={6}
            onPress={toggleMenu}
            className="h-[38px] w-[38px] items-center justify-center rounded-full active:opacity-60"
          >
            <SymbolView name={isMenuOpen ? "xmark" : "plus"} size={18} tintColor={palette.fgSecondary} />
          </Pressable>
          <View className="min-h-[38px] min-w-0 flex-1 justify-center">
            {isChat ? (
              <ComposerEditor
                // A new field for each draft: undo must not bring back another draft's text.
                key={input.draftKey}
                ref={(field) => holdField(desk, field)}
                accessibilityLabel={PLACEHOLDER}
                value={input.text}
                onChangeText={(text) => {
                  tellIfFull(input.text, text)
                  input.write(text)
                }}
                maxLength={LONGEST_TEXT}
                placeholder={v2 ? PLACEHOLDER : "请升级电脑端梧岚以启用对话"}
                editable={v2}
                onFocus={() => {
                  closeMenu()
                  setIsWriting(false)
                }}
                onPasteImages={input.paste}
                onSubmit={() => action.kind === "send" && void input.send()}
                fontSize={scale.inputFontSize}
                lineHeight={scale.inputLineHeight}
                maxHeight={isFlat ? 2 * scale.inputLineHeight : 116}
                autoFocus={isWriting}
              />
            ) : (
              <Pressable
                accessibilityRole="button"
                accessibilityLabel="回到对话输入给律师助理"
                onPress={() => {
                  closeMenu()
                  setIsWriting(v2)
                  jumpToChat()
                  if (!v2) needsNewerComputer()
                }}
                className="min-h-[38px] justify-center"
              >
                <StewardText color="fgMuted" numberOfLines={1}>
                  {input.text.trim() || PLACEHOLDER}
                </StewardText>
              </Pressable>
            )}
          </View>
          <ComposerActionButton
            action={action}
            onSend={() => void input.send()}
            onStop={() => void stopSteward(environmentId)}
            onToggleVoice={() => {
              closeMenu()
              if (!isChat) jumpToChat()
              dictation.toggle()
            }}
          />
        </View>
      </View>
    </View>
  )
}
