import { type ComponentRef, type Ref, useImperativeHandle, useRef, useState } from "react"
import { Text, TextInput } from "react-native"
import { type ComposerTheme, readComposerDocument } from "./composerDocument"
import { afterFieldChange, type LabelText, labelText, shownPosition, sourcePosition } from "./labelText"
import type { ComposerNativeEvent, TextSelection } from "./nativeEvents"

export interface OrvelComposerEditorHandle {
  readonly focus: () => void
  readonly blur: () => void
  readonly setSelection: (start: number, end: number) => void
}

/** What a menu over the field may take before the text does. */
export type MenuKey = "Enter" | "ArrowDown" | "ArrowUp"

export interface OrvelComposerEditorProps {
  readonly ref?: Ref<OrvelComposerEditorHandle>
  readonly controlledDocumentJson: string
  readonly themeJson: string
  readonly accessibilityLabel: string
  readonly placeholder: string
  readonly fontSize: number
  readonly lineHeight: number
  readonly contentInsetVertical: number
  /** The field is as high as its text, between these two, and scrolls beyond. */
  readonly minHeight: number
  readonly maxHeight: number
  readonly editable: boolean
  readonly autoFocus: boolean
  readonly onComposerChange: (event: ComposerNativeEvent) => void
  readonly onComposerSelectionChange: (event: ComposerNativeEvent) => void
  readonly onComposerPasteImages: (uris: ReadonlyArray<string>) => void
  /** In an empty field. */
  readonly onComposerBackspace: () => void
  /** By Ctrl or ⌘ with Enter. Only a browser tells of those keys. */
  readonly onComposerSubmit: () => void
  /** True when the key has served. Only a browser tells of it. */
  readonly onComposerMenuKey: (key: MenuKey) => boolean
  readonly onComposerFocus: () => void
  readonly onComposerBlur: () => void
}

const shownSelection = (text: LabelText, { end, start }: TextSelection): TextSelection => ({
  start: shownPosition(text, start),
  end: shownPosition(text, end)
})

const pieces = ({ chips, shown }: LabelText, { chipText, skillText }: ComposerTheme) => {
  let done = 0
  const texts = chips.map(({ from, to, token }) => {
    const before = shown.slice(done, from)
    done = to
    return (
      <Text key={token.start}>
        {before}
        <Text style={{ color: token.type === "skill" ? skillText : chipText, fontWeight: "600" }}>
          {shown.slice(from, to)}
        </Text>
      </Text>
    )
  })
  return [...texts, shown.slice(done)]
}

/**
 * The system's own field. It holds no chips, so it shows their labels, emphasised; what is typed there is carried over to
 * the text with its sources.
 */
export function OrvelComposerEditor({
  ref,
  controlledDocumentJson,
  themeJson,
  accessibilityLabel,
  placeholder,
  fontSize,
  lineHeight,
  contentInsetVertical,
  minHeight,
  maxHeight,
  editable,
  autoFocus,
  onComposerChange,
  onComposerSelectionChange,
  onComposerBackspace,
  onComposerFocus,
  onComposerBlur
}: OrvelComposerEditorProps) {
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  const caret = useRef<TextSelection>({ start: 0, end: 0 })
  const [text, setText] = useState(() => labelText("", []))
  const [eventCount, setEventCount] = useState(0)
  const [takenJson, setTakenJson] = useState("")
  /** Only while the caret is to be moved: else it belongs to the field. */
  const [selection, setSelection] = useState<TextSelection | undefined>()

  if (takenJson !== controlledDocumentJson) {
    setTakenJson(controlledDocumentJson)
    const document = readComposerDocument(controlledDocumentJson)
    const isNews = document.value !== text.source
    // An answer to older typing changes nothing. The same text may have other chips than before.
    if (!isNews || (!document.isNativeEcho && document.mostRecentEventCount >= eventCount)) {
      const next = labelText(document.value, document.tokens)
      setText(next)
      if (isNews && document.selection !== null) setSelection(shownSelection(next, document.selection))
    }
  }

  useImperativeHandle(ref, () => ({
    focus: () => field.current?.focus(),
    blur: () => field.current?.blur(),
    setSelection: (start, end) => setSelection(shownSelection(text, { start, end }))
  }))

  const theme = JSON.parse(themeJson) as ComposerTheme
  const nextEvent = ({ source }: LabelText, position: TextSelection): ComposerNativeEvent => {
    setEventCount(eventCount + 1)
    return { eventCount: eventCount + 1, value: source, selection: position }
  }

  return (
    <TextInput
      ref={field}
      accessibilityLabel={accessibilityLabel}
      multiline
      editable={editable}
      autoFocus={autoFocus}
      placeholder={placeholder}
      placeholderTextColor={theme.placeholder}
      selectionColor={theme.selection ?? undefined}
      selection={selection}
      textAlignVertical="top"
      style={{
        minHeight,
        maxHeight,
        fontSize,
        lineHeight,
        color: theme.text,
        paddingHorizontal: 0,
        paddingVertical: contentInsetVertical
      }}
      onChange={({ nativeEvent }) => {
        const grown = nativeEvent.text.length - text.shown.length
        // The caret is reported after the text: until then it is as far behind its last place as the text has grown.
        const at = Math.max(0, Math.min(nativeEvent.text.length, caret.current.end + grown))
        const next = afterFieldChange(text, nativeEvent.text, at)
        const position = sourcePosition(next, at)
        setText(next)
        onComposerChange(nextEvent(next, { start: position, end: position }))
      }}
      onSelectionChange={({ nativeEvent }) => {
        caret.current = nativeEvent.selection
        setSelection(undefined)
        onComposerSelectionChange(
          nextEvent(text, {
            start: sourcePosition(text, nativeEvent.selection.start),
            end: sourcePosition(text, nativeEvent.selection.end)
          })
        )
      }}
      onKeyPress={({ nativeEvent }) => {
        if (nativeEvent.key === "Backspace" && text.shown === "") onComposerBackspace()
      }}
      onFocus={onComposerFocus}
      onBlur={onComposerBlur}
    >
      {pieces(text, theme)}
    </TextInput>
  )
}
