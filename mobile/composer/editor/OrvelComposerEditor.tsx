import {
  type ComponentRef,
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState
} from "react"
import { codegenNativeCommands, Text, TextInput } from "react-native"
import { PicturePaste } from "../../platform/exchange/picturePaste"
import { onceShown } from "../../platform/screen/onceShown"
import { carriedSelection } from "./changedPart"
import { type ComposerTheme, readComposerDocument } from "./composerDocument"
import {
  afterFieldChange,
  type LabelText,
  labelText,
  shownPosition,
  sourcePosition,
  type Typed,
  typedMeanwhile
} from "./labelText"
import type { ComposerNativeEvent, TextSelection } from "./nativeEvents"

export interface OrvelComposerEditorHandle {
  readonly focus: () => void
  readonly blur: () => void
  readonly isFocused: () => boolean
  readonly setSelection: (start: number, end: number) => void
}

/** The keys that an open menu over the field may take before the text does. */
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
  readonly maxLength?: number
  /**
   * The field is as high as its text, within these two, and scrolls beyond. It also scrolls if its parent leaves it less room.
   */
  readonly minHeight: number
  readonly maxHeight: number
  readonly editable: boolean
  readonly autoFocus: boolean
  readonly onComposerChange: (event: ComposerNativeEvent) => void
  readonly onComposerSelectionChange: (event: ComposerNativeEvent) => void
  /** Called with pasted pictures. Where it is missing, only text can be pasted. */
  readonly onComposerPasteImages: ((uris: ReadonlyArray<string>) => void) | undefined
  /** Called for Backspace in an empty field. */
  readonly onComposerBackspace: () => void
  /** Called for Enter where that sends, and anywhere for Ctrl or ⌘ with Enter. Only a browser reports these keys. */
  readonly onComposerSubmit: () => void
  /** Returns true if an open menu has used the key. Only a browser reports these keys. */
  readonly onComposerMenuKey: (key: MenuKey) => boolean
  readonly onComposerFocus: () => void
  readonly onComposerBlur: () => void
}

/** Commands that the system's field obeys at once, unless something was typed that the app does not know of yet. */
const commands = codegenNativeCommands<{
  readonly setTextAndSelection: (
    field: ComponentRef<typeof TextInput>,
    eventCount: number,
    text: string,
    start: number,
    end: number
  ) => void
}>({ supportedCommands: ["setTextAndSelection"] })

/** A position that always means the end of the field, even while the field still shows its old text. */
const FIELD_END = 2 ** 31 - 1

const placeInField = (text: LabelText, position: number): number => {
  const shown = shownPosition(text, position)
  return shown === text.shown.length ? FIELD_END : shown
}

/** A text that is drawn for the field, which takes it with the next frame unless something is typed before. */
interface Coming {
  /** What the field holds until then. */
  readonly old: string
  /** Counted in `LabelText.source`. Null leaves the caret to the field, which keeps its distance from the end. */
  readonly selection: TextSelection | null
}

interface Field {
  readonly text: LabelText
  readonly eventCount: number
  /**
   * The selection that was last reported to the owner. It moves along with a text from the owner, and is null once the owner has
   * placed the caret itself.
   */
  readonly told: TextSelection | null
  readonly coming: Coming | null
  /** How many texts were drawn for the field because it held another one, or to protect a text from undo. */
  readonly sent: number
}

/** Stands for the selection while there is only a caret. */
const NOTHING: TextSelection = { start: Infinity, end: Infinity }

const EMPTY: Field = { text: labelText("", []), eventCount: 0, told: null, coming: null, sent: 0 }

/** Has the field, which still holds `old`, show this text. */
const sending = (field: Field, text: LabelText, { old, selection }: Coming): Field =>
  text.shown === old
    ? { ...field, text, coming: null }
    : { ...field, text, coming: { old, selection }, sent: field.sent + 1 }

/**
 * A style without effect that makes a text differ from the last one drawn. React Native compares only these two, and would not
 * replace what was typed in between.
 */
const UNLIKE_BEFORE = { letterSpacing: 0 }

/**
 * Whether the owner has put words into the field, which held `old`: a message that was begun earlier, one that comes back because
 * it could not be sent, or what was spoken. If the user has written something meanwhile, they stand beside that. One sign is not
 * enough: it only opens a menu.
 */
const isGiven = (old: string, now: string): boolean =>
  old === "" || now.endsWith(`\n\n${old}`) || (now.startsWith(old) && now.length > old.length + 2)

/**
 * Keeps Android's undo from taking away words that the owner has put into the field. To Android, the user has typed them,
 * too, and no redo would bring them back. So whenever the field shows just the text of that moment, it is drawn once more. Undo then
 * takes back that drawing, and the text stays.
 */
const protectedFromUndo = (field: Field, given: string | null): Field =>
  field.text.shown === given ? { ...field, sent: field.sent + 1 } : field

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
 * The message field on phones: the system's own text input. It can't hold chips, so it shows their labels in bold. What is
 * typed there is carried over to the text that the agent reads.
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
  maxLength,
  minHeight,
  maxHeight,
  editable,
  autoFocus,
  onComposerChange,
  onComposerSelectionChange,
  onComposerPasteImages,
  onComposerBackspace,
  onComposerFocus,
  onComposerBlur
}: OrvelComposerEditorProps) {
  const input = useRef<ComponentRef<typeof TextInput>>(null)
  const [field, setField] = useState(EMPTY)
  const [takenJson, setTakenJson] = useState("")
  // Several events may come before the next drawing, and each goes on from the one before.
  const latest = useRef(field)
  useLayoutEffect(() => {
    latest.current = field
  }, [field])

  if (takenJson !== controlledDocumentJson) {
    setTakenJson(controlledDocumentJson)
    const { isNativeEcho, mostRecentEventCount, selection, tokens, value } =
      readComposerDocument(controlledDocumentJson)
    const isNews = value !== field.text.source
    // An answer to older typing changes nothing. The same text may have other chips than before.
    if (!isNews || (!isNativeEcho && mostRecentEventCount >= field.eventCount)) {
      const awaited = field.coming ?? { old: field.text.shown, selection: null }
      // A blank that the field does not show stays hidden if the text up to it is the same.
      const added = field.text.added.filter((at) => value.startsWith(field.text.source.slice(0, at + 1)))
      const text = labelText(value, tokens, added)
      if (isNews) {
        const carried = field.told && carriedSelection(field.text.source, value, field.told)
        const sent = sending(field, text, { ...awaited, selection: selection ?? carried })
        setField({ ...sent, told: selection === null ? carried : null })
      } else {
        // A text that is already on its way is not sent again: it would take the caret back to where it was.
        const isShown = text.shown === field.text.shown
        // A name behind the caret may become a chip, which is shorter. The caret still stays where the user writes.
        const caret = awaited.selection ?? field.told
        setField(isShown ? { ...field, text } : sending(field, text, { ...awaited, selection: caret }))
      }
    }
  }

  const select = ({ end, start }: TextSelection) => {
    const { text } = latest.current
    input.current?.setSelection(placeInField(text, start), placeInField(text, end))
  }
  const { coming } = field
  /** What the field showed when the owner last put words into it. */
  const given = useRef<string | null>(null)
  /** How much was typed, as the system counts it. */
  const seenChanges = useRef(0)
  // A drawn text alone would first move the caret. The keyboard then leaves behind the letters of a word that it still composes.
  // The command shows chips as plain words until the drawing follows, so each needs a drawing of its own.
  useLayoutEffect(() => {
    const { text } = latest.current
    if (coming && isGiven(coming.old, text.shown)) given.current = text.shown
    // In an empty field no word is composed. If the field is itself new, it would obey only after the drawing.
    if (!coming?.selection || coming.old === "" || text.shown === "" || input.current === null) return
    const [start, end] = [coming.selection.start, coming.selection.end].map((place) =>
      placeInField(text, place)
    )
    commands.setTextAndSelection(input.current, seenChanges.current, text.shown, start!, end!)
  }, [coming])
  const arrive = useEffectEvent((shown: Coming) => {
    setField(protectedFromUndo({ ...latest.current, coming: null }, given.current))
    // The command has put the caret into its place, and the user may have moved it since. But it cuts a text for which the field
    // had no room before, and the caret is elsewhere once all of it is shown.
    const isCommanded = shown.old !== "" && latest.current.text.shown.length <= (maxLength ?? Infinity)
    if (shown.selection !== null && !isCommanded) select(shown.selection)
  })
  useEffect(() => (coming === null ? undefined : onceShown(() => arrive(coming))), [coming])

  useImperativeHandle(ref, () => ({
    focus: () => input.current?.focus(),
    blur: () => input.current?.blur(),
    isFocused: () => input.current?.isFocused() ?? false,
    setSelection: (start, end) => {
      const selection = { start, end }
      select(selection)
      // A text that is only about to be shown would otherwise bring its older selection along.
      const { coming: awaited, sent } = latest.current
      if (awaited === null) return
      latest.current = { ...latest.current, coming: { ...awaited, selection }, sent: sent + 1 }
      setField(latest.current)
    }
  }))

  /** What was typed, as a change to the latest text: the field may have shown an older one. */
  const inLatestText = (inField: Typed): Typed => {
    const { coming: awaited, text } = latest.current
    return awaited === null ? inField : typedMeanwhile(awaited.old, text.shown, inField)
  }

  /** Where the selected words begin and end in the field. */
  const selected = useRef(NOTHING)
  /**
   * What stood in the field until it was emptied, a moment ago. Backspace may be reported only after that, and must not count as
   * Backspace in an empty field. Android's undo takes out the whole text before it puts in an earlier one.
   */
  const emptied = useRef<LabelText | null>(null)
  const theme = JSON.parse(themeJson) as ComposerTheme
  /** Records the field's new state, and returns it as an event for the owner. */
  const report = (next: Field, selection: TextSelection): ComposerNativeEvent => {
    const eventCount = next.eventCount + 1
    latest.current = { ...next, eventCount, told: selection }
    setField(latest.current)
    return { eventCount, value: next.text.source, selection }
  }

  const textInput = (
    <TextInput
      ref={input}
      accessibilityLabel={accessibilityLabel}
      multiline
      // On a phone that lies on its side, Android would cover the whole app with a field of its own.
      disableFullscreenUI
      editable={editable}
      autoFocus={autoFocus}
      // Android would also cut a longer text that the owner has set, and its end would be lost with the next letter. The user can
      // only shorten that.
      maxLength={maxLength && Math.max(maxLength, field.text.shown.length)}
      placeholder={placeholder}
      placeholderTextColor={theme.placeholder}
      selectionColor={theme.selection ?? undefined}
      textAlignVertical="top"
      style={{
        flexShrink: 1,
        minHeight,
        maxHeight,
        fontSize,
        lineHeight,
        color: theme.text,
        paddingHorizontal: 0,
        paddingVertical: contentInsetVertical
      }}
      onChange={({ nativeEvent: { eventCount, selection: caret, text: shown } }) => {
        seenChanges.current = eventCount
        const inField = { shown, caret: caret?.end ?? shown.length }
        const typed = inLatestText(inField)
        const { text: before } = latest.current
        // On a busy phone, the user may have gone on behind the selected words. They are then still there.
        const isReplaced = !shown.startsWith(before.shown.slice(0, selected.current.end))
        // The selection was one in the field. In a text that the field does not show yet, it would begin elsewhere.
        const from = typed === inField && isReplaced ? selected.current.start : Infinity
        const changed = (old: LabelText) => afterFieldChange(old, typed.shown, typed.caret, from)
        // What undo puts in keeps the chips that stood there until now.
        const undone = emptied.current && changed(emptied.current)
        const { caret: place, text } = undone?.text.shown === typed.shown ? undone : changed(before)
        if (shown === "") {
          emptied.current = before
          requestAnimationFrame(() => (emptied.current = null))
        }
        const position = sourcePosition(text, place)
        const selection = { start: position, end: position }
        const next = sending(latest.current, text, { old: shown, selection })
        onComposerChange(report(protectedFromUndo(next, given.current), selection))
      }}
      onSelectionChange={({ nativeEvent: { selection } }) => {
        if (selection.start < selection.end) selected.current = selection
        // The system also tells of a caret behind selected words right before it puts others in their place.
        else if (selection.end === selected.current.end) queueMicrotask(() => (selected.current = NOTHING))
        else selected.current = NOTHING
        const { text, told } = latest.current
        const start = sourcePosition(text, selection.start)
        const end = sourcePosition(text, selection.end)
        // Every letter moves the caret, which is told with the letter.
        if (start === told?.start && end === told.end) return
        onComposerSelectionChange(report(latest.current, { start, end }))
      }}
      onKeyPress={({ nativeEvent }) => {
        const isEmpty = latest.current.text.shown === "" && emptied.current === null
        if (nativeEvent.key === "Backspace" && isEmpty) onComposerBackspace()
      }}
      onFocus={onComposerFocus}
      onBlur={onComposerBlur}
    >
      <Text style={field.sent % 2 === 0 ? undefined : UNLIKE_BEFORE}>{pieces(field.text, theme)}</Text>
    </TextInput>
  )
  if (onComposerPasteImages === undefined) return textInput
  return <PicturePaste onPaste={onComposerPasteImages}>{textInput}</PicturePaste>
}
