import { type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from "react"
import { markdownFileIconSource } from "../../markdown/links/FileEntryIcon"
import { resolveMarkdownFileIcon } from "../../markdown/links/fileIcons"
import { fileBasename } from "../../markdown/links/filePaths"
import {
  type DrawnColors,
  useAppearancePreferences,
  useUniwindTheme
} from "../../theme/appearance/appearance"
import { lineIconUri } from "../../theme/icons/lineIconUri"
import type { ComposerDocument, ComposerTheme, TokenPresentation } from "./composerDocument"
import { type ComposerInlineToken, type TextWithTokens, tokensAfterChange } from "./inlineTokens"
import {
  acknowledgeComposerNativeEvent,
  assumeComposerControlledState,
  type ComposerNativeEvent,
  isComposerNativeEcho,
  type PendingEvents,
  pruneAcknowledgedComposerNativeEvents,
  resolveComposerControlledEventCount,
  type TextSelection
} from "./nativeEvents"
import { type MenuKey, OrvelComposerEditor, type OrvelComposerEditorHandle } from "./OrvelComposerEditor"

export interface ComposerEditorHandle {
  readonly focus: () => void
  /** Focuses the field behind a text that was put there, so that the user can go on with it. */
  readonly focusAtEnd: () => void
  readonly blur: () => void
  readonly isFocused: () => boolean
}

interface ComposerSkill {
  readonly name: string
  readonly displayName?: string | undefined
}

interface ComposerEditorProps {
  readonly ref?: Ref<ComposerEditorHandle>
  readonly value: string
  readonly onChangeText: (text: string) => void
  readonly selection?: TextSelection | null
  /** `text` is the text in which the selection stands. */
  readonly onSelectionChange?: (selection: TextSelection, text: string) => void
  /** The skills that can be chips. Their display names are the chips' labels. */
  readonly skills?: ReadonlyArray<ComposerSkill>
  readonly accessibilityLabel?: string
  readonly placeholder?: string
  readonly onPasteImages?: (uris: ReadonlyArray<string>) => void
  readonly onBackspaceInEmpty?: (() => void) | undefined
  /** Called for the keys that send, which only a browser reports. */
  readonly onSubmit?: () => void
  /** Answers whether an open menu has taken the key. */
  readonly onMenuKey?: (key: MenuKey) => boolean
  readonly onFocus?: () => void
  readonly onBlur?: () => void
  readonly fontSize: number
  readonly lineHeight: number
  readonly contentInsetVertical?: number
  /** No more characters than this can be typed, and what is pasted is cut. */
  readonly maxLength?: number
  readonly minHeight?: number
  readonly maxHeight?: number
  readonly editable?: boolean
  readonly autoFocus?: boolean
}

interface Reported {
  readonly pending: PendingEvents
  /** The last event that has been drawn. */
  readonly renderedCount: number
}

const NO_SKILLS: ReadonlyArray<ComposerSkill> = []

const presented = (
  { end, source, start, type, value }: ComposerInlineToken,
  skills: ReadonlyArray<ComposerSkill>,
  fileTint: string
): TokenPresentation => {
  const token = { type, source, start, end }
  if (type === "skill") {
    const displayName = skills.find(({ name }) => name === value)?.displayName?.trim()
    return { ...token, label: displayName || value, iconUri: null }
  }
  const icon = markdownFileIconSource(resolveMarkdownFileIcon(value))
  return { ...token, label: fileBasename(value), iconUri: lineIconUri(icon, fileTint) }
}

const themeOf = (colors: DrawnColors, systemColorsActive: boolean): ComposerTheme => ({
  selection: systemColorsActive ? colors["--color-primary"] : null,
  text: colors["--color-foreground"],
  placeholder: colors["--color-placeholder"],
  chipBackground: colors["--color-subtle"],
  chipBorder: colors["--color-border"],
  chipText: colors["--color-foreground"],
  skillBackground: colors["--color-inline-skill-background"],
  skillBorder: colors["--color-inline-skill-border"],
  skillText: colors["--color-inline-skill-foreground"],
  fileTint: colors["--color-icon-muted"]
})

/**
 * The message field of all composers. Its text is plain; skills and files in it are drawn as chips. The component that renders
 * it, its owner, holds the text and may answer late: no answer overwrites what was typed since.
 */
export function ComposerEditor({
  ref,
  value,
  onChangeText,
  selection = null,
  onSelectionChange,
  skills = NO_SKILLS,
  accessibilityLabel = "消息",
  placeholder = "",
  onPasteImages,
  onBackspaceInEmpty,
  onSubmit,
  onMenuKey,
  onFocus,
  onBlur,
  contentInsetVertical = 0,
  minHeight = 0,
  maxHeight = Infinity,
  editable = true,
  autoFocus = false,
  ...size
}: ComposerEditorProps) {
  const colors = useUniwindTheme()
  const { systemColorsActive } = useAppearancePreferences()
  const field = useRef<OrvelComposerEditorHandle>(null)
  const acknowledgedCount = useRef(0)
  const [{ pending, renderedCount }, setReported] = useState<Reported>({ pending: [], renderedCount: 0 })
  // An owner without a menu does not follow the caret.
  const caret = (selection ?? pending.at(-1)?.selection)?.end ?? 0
  const collect = (before: TextWithTokens) => ({
    value,
    skillCount: skills.length,
    tokens: tokensAfterChange(before, value, caret, skills)
  })
  const [collected, setCollected] = useState(() => collect({ value: "", tokens: [] }))
  if (collected.value !== value || collected.skillCount !== skills.length) setCollected(collect(collected))

  const answers = [value, selection, renderedCount, pending] as const
  const mostRecentEventCount = resolveComposerControlledEventCount(...answers)
  const isNativeEcho = mostRecentEventCount === renderedCount && isComposerNativeEcho(...answers)
  // The owner has caught up. If it now returns an older text, that is a change of its own and not a late answer.
  if (isNativeEcho && pending.length > 1) {
    setReported({ renderedCount, pending: pruneAcknowledgedComposerNativeEvents(pending, renderedCount) })
  }

  const document: ComposerDocument = {
    value,
    selection: isNativeEcho ? null : selection,
    tokensJson: JSON.stringify(
      collected.tokens.map((token) => presented(token, skills, colors["--color-icon-muted"]))
    ),
    mostRecentEventCount,
    isNativeEcho
  }
  const controlledDocumentJson = JSON.stringify(document)

  useLayoutEffect(() => {
    if (isNativeEcho || mostRecentEventCount !== acknowledgedCount.current) return
    // The field takes the owner's text now.
    setReported((reported) => ({
      ...reported,
      pending: assumeComposerControlledState(reported.pending, mostRecentEventCount, value)
    }))
  }, [isNativeEcho, mostRecentEventCount, value])

  useImperativeHandle(ref, () => ({
    focus: () => field.current?.focus(),
    focusAtEnd: () => {
      field.current?.setSelection(value.length, value.length)
      field.current?.focus()
    },
    blur: () => field.current?.blur(),
    isFocused: () => field.current?.isFocused() ?? false
  }))

  const take = (event: ComposerNativeEvent, isChange: boolean) => {
    const count = acknowledgeComposerNativeEvent(acknowledgedCount.current, event.eventCount)
    if (count === null) return
    acknowledgedCount.current = count
    setReported((reported) => ({ renderedCount: count, pending: [...reported.pending, event] }))
    if (isChange || event.value !== value) onChangeText(event.value)
    if (event.selection !== null) onSelectionChange?.(event.selection, event.value)
  }

  return (
    <OrvelComposerEditor
      ref={field}
      controlledDocumentJson={controlledDocumentJson}
      themeJson={JSON.stringify(themeOf(colors, systemColorsActive))}
      accessibilityLabel={accessibilityLabel}
      placeholder={placeholder}
      contentInsetVertical={contentInsetVertical}
      minHeight={minHeight}
      maxHeight={maxHeight}
      editable={editable}
      autoFocus={autoFocus}
      onComposerChange={(event) => take(event, true)}
      onComposerSelectionChange={(event) => take(event, false)}
      onComposerPasteImages={onPasteImages}
      onComposerBackspace={() => onBackspaceInEmpty?.()}
      onComposerSubmit={() => onSubmit?.()}
      onComposerMenuKey={(key) => onMenuKey?.(key) ?? false}
      onComposerFocus={() => onFocus?.()}
      onComposerBlur={() => onBlur?.()}
      {...size}
    />
  )
}
