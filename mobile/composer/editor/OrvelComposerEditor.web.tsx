import {
  history,
  historyKeymap,
  insertNewline,
  isolateHistory,
  standardKeymap,
  undoDepth
} from "@codemirror/commands"
import { EditorState, type Extension, StateEffect, Transaction } from "@codemirror/state"
import { EditorView, keymap, placeholder, type ViewUpdate } from "@codemirror/view"
import { type CSSProperties, useEffect, useImperativeHandle, useLayoutEffect, useRef } from "react"
import { takePastedPictures } from "../../platform/exchange/picturePaste.web"
import { sendsByEnter } from "../../platform/screen/focus"
import { isOfInputMethod } from "../../platform/screen/inputMethod.web"
import { cutText } from "../../theme/text/cutText"
import { carriedSelection, changedPart } from "./changedPart"
import { type ComposerTheme, readComposerDocument } from "./composerDocument"
import { chipsInText, fromOwner, missingBlanks, outOfChips, setChips } from "./editorChips.web"
import type * as Native from "./OrvelComposerEditor"

export type { MenuKey, OrvelComposerEditorHandle, OrvelComposerEditorProps } from "./OrvelComposerEditor"

const MENU_KEYS: ReadonlyArray<Native.MenuKey> = ["Enter", "ArrowDown", "ArrowUp"]

const look = EditorView.theme({
  "&": { width: "100%", minWidth: 0, maxHeight: "inherit" },
  "&.cm-focused": { outline: "none" },
  ".cm-scroller": { fontFamily: "inherit", lineHeight: "inherit", overflow: "auto" },
  ".cm-content": {
    width: "100%",
    minWidth: 0,
    minHeight: "inherit",
    padding: "var(--inset) 0",
    // Letters of a Chinese font stand a little out of their line. One line would get a scroll bar for it.
    overflowY: "clip",
    caretColor: "currentColor"
  },
  ".cm-line": { padding: 0 },
  ".cm-placeholder": { color: "var(--placeholder)" },
  ".composer-chip": {
    display: "inline-flex",
    alignItems: "center",
    gap: "4px",
    boxSizing: "border-box",
    maxWidth: "100%",
    padding: "0 6px",
    borderRadius: "6px",
    border: "1px solid var(--chip-border)",
    background: "var(--chip-background)",
    color: "var(--chip-text)",
    lineHeight: "1.25",
    userSelect: "all"
  },
  ".composer-chip-skill": {
    borderColor: "var(--skill-border)",
    background: "var(--skill-background)",
    color: "var(--skill-text)"
  },
  ".composer-chip img": { width: "1em", height: "1em", flexShrink: 0 },
  // A chip is aligned by the baseline of its name, and not by its icon.
  ".composer-chip span": {
    alignSelf: "baseline",
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap"
  }
})

const colours = (theme: ComposerTheme) =>
  ({
    color: theme.text,
    "--placeholder": theme.placeholder,
    "--chip-background": theme.chipBackground,
    "--chip-border": theme.chipBorder,
    "--chip-text": theme.chipText,
    "--skill-background": theme.skillBackground,
    "--skill-border": theme.skillBorder,
    "--skill-text": theme.skillText
  }) as CSSProperties

/** The editor reads a composed word from the page only a moment after the browser says that it is finished. */
const COMPOSITION_READ_MS = 60

/** The editor outlives every drawing. It hears of new properties through `latest`, and of a new document by `takeDocument`. */
class Editor {
  private eventCount = 0
  private latest: Native.OrvelComposerEditorProps
  private readonly view: EditorView
  /**
   * False for a key that is held since it chose from a menu, and for one that belongs to the input method: its Enter takes
   * the letters as they are, and sends nothing.
   */
  private isOwnPress = true
  /** True once the field has had the focus. */
  private wasEntered = false

  constructor(parent: HTMLElement, latest: Native.OrvelComposerEditorProps) {
    this.latest = latest
    this.view = new EditorView({ parent, state: EditorState.create({ extensions: this.extensions() }) })
    // On Android the page itself hears nothing of compositions.
    const { editContext } = this.view.contentDOM as { editContext?: EventTarget }
    editContext?.addEventListener("compositionend", this.afterComposition)
    this.takeDocument()
    if (latest.autoFocus) this.focus()
  }

  private readonly submit = () => {
    if (this.isOwnPress) this.latest.onComposerSubmit()
    return true
  }

  private readonly afterComposition = () => void setTimeout(this.takeDocument, COMPOSITION_READ_MS)

  private extensions(): ReadonlyArray<Extension> {
    const { maxLength = Infinity } = this.latest
    return [
      // Positions stay those of the owner's text, whatever its line ends.
      EditorState.lineSeparator.of("\n"),
      history(),
      // A key is offered to an open menu first. The standard Enter would repeat the blanks that the last line began with.
      keymap.of([
        ...MENU_KEYS.map((key) => ({ key, run: () => this.latest.onComposerMenuKey(key) })),
        { key: "Enter", run: () => sendsByEnter() && this.submit() },
        { key: "Enter", run: insertNewline, shift: insertNewline },
        { key: "Mod-Enter", run: this.submit },
        ...historyKeymap,
        ...standardKeymap
      ]),
      EditorView.lineWrapping,
      EditorView.editable.of(this.latest.editable),
      placeholder(this.latest.placeholder),
      EditorView.contentAttributes.of({
        "aria-label": this.latest.accessibilityLabel,
        spellcheck: "true",
        autocorrect: "on",
        autocapitalize: "sentences",
        enterkeyhint: "enter"
      }),
      EditorView.clipboardInputFilter.of((text, { doc, selection }) => {
        const { from, to } = selection.main
        // Word writes a line end within a paragraph as "\v".
        const lines = text.replaceAll(/\r\n?|\v/g, "\n")
        return cutText(lines, Math.max(0, maxLength - doc.length + to - from))
      }),
      // The owner may set a text longer than `maxLength`. The user can then only shorten it.
      EditorState.changeFilter.of(
        (change) =>
          change.annotation(fromOwner) === true ||
          change.newDoc.length <= Math.max(maxLength, change.startState.doc.length)
      ),
      chipsInText,
      look,
      EditorView.updateListener.of(this.report),
      EditorView.domEventObservers({
        compositionend: this.afterComposition,
        keydown: (event, { state }) => {
          this.isOwnPress = !event.repeat && !isOfInputMethod(event)
          if (event.key === "Backspace" && state.doc.length === 0) this.latest.onComposerBackspace()
        },
        focus: () => {
          this.wasEntered = true
          this.latest.onComposerFocus()
        },
        blur: () => this.latest.onComposerBlur()
      }),
      EditorView.domEventHandlers({
        paste: (event) => {
          const take = this.latest.onComposerPasteImages
          const isTaken = take !== undefined && takePastedPictures(event.clipboardData, take)
          if (isTaken) event.preventDefault()
          return isTaken
        }
      })
    ]
  }

  private readonly report = (update: ViewUpdate) => {
    const isByOwner = update.transactions.some((transaction) => transaction.annotation(fromOwner))
    if (isByOwner || !(update.docChanged || update.selectionSet)) return
    const { from, to } = update.state.selection.main
    this.eventCount += 1
    const event = {
      eventCount: this.eventCount,
      value: update.state.doc.toString(),
      selection: { start: from, end: to }
    }
    if (update.docChanged) this.latest.onComposerChange(event)
    else this.latest.onComposerSelectionChange(event)
  }

  /**
   * Shows the owner's text, but changes no line in which a word is being composed: the input method would lose it. What is added
   * behind that line, such as a message that comes back, is shown at once: the next letter would undo it.
   */
  readonly takeDocument = () => {
    const { view } = this
    const { doc, selection: own } = view.state
    const isComposing = view.compositionStarted
    const { isNativeEcho, mostRecentEventCount, selection, tokens, value } = readComposerDocument(
      this.latest.controlledDocumentJson
    )
    const text = doc.toString()
    if (value === text || isNativeEcho || mostRecentEventCount < this.eventCount) {
      if (isComposing) return
      // After a word was composed right beside a chip, a space comes between them first. Without it the owner finds no chip
      // there.
      const changes = missingBlanks(view.state)
      if (changes.length > 0) view.dispatch({ changes, userEvent: "input.type" })
      else if (value === text) view.dispatch({ effects: setChips.of(tokens) })
      return
    }
    // Only the part that differs is replaced, which keeps scroll position and undo.
    const { from, to, written } = changedPart(text, value)
    const changes = { from, to, insert: written }
    if (isComposing) {
      // A skill that is chosen while its first letters are composed goes on with that word, and has to wait too.
      const continuesWord = from === own.main.head && !/^\s/.test(written)
      if (continuesWord || from < doc.lineAt(own.main.head).to) return
      view.dispatch({
        changes,
        // Undo would otherwise take the new text away together with half of the word.
        annotations: [fromOwner.of(true), Transaction.addToHistory.of(false)],
        // On Android, the editor otherwise loses track of where the word stands, and letters of it stay.
        userEvent: "input.type"
      })
      return
    }
    const behind = from + written.length
    // In a field that has the focus, the caret stays between the same words. Otherwise, it goes behind what is new.
    const carried = view.hasFocus
      ? carriedSelection(text, value, { start: own.main.from, end: own.main.to })
      : { start: behind, end: behind }
    const { end, start } = selection ?? carried
    // The owner's selection may still be that of a longer text.
    const within = (position: number) => Math.min(position, value.length)
    view.dispatch({
      changes,
      selection: { anchor: within(start), head: within(end) },
      effects: setChips.of(tokens),
      annotations: [
        fromOwner.of(true),
        isolateHistory.of("full"),
        // Undo must not take away what the user wrote before the field was there. On a slow disk, that draft may be read only after
        // she has pressed the field, which is still empty then.
        Transaction.addToHistory.of(this.wasEntered && (text !== "" || undoDepth(view.state) > 0))
      ],
      scrollIntoView: true
    })
  }

  readonly update = (props: Native.OrvelComposerEditorProps) => {
    const before = this.latest
    this.latest = props
    if (props.controlledDocumentJson !== before.controlledDocumentJson) this.takeDocument()
    if (props.placeholder !== before.placeholder || props.editable !== before.editable) {
      this.view.dispatch({ effects: StateEffect.reconfigure.of(this.extensions()) })
    }
    if (props.fontSize !== before.fontSize || props.lineHeight !== before.lineHeight)
      this.view.requestMeasure()
  }

  readonly focus = () => this.view.focus()
  readonly blur = () => this.view.contentDOM.blur()
  readonly isFocused = () => this.view.hasFocus

  readonly setSelection = (start: number, end: number) => {
    const { state } = this.view
    const within = (position: number) => outOfChips(state, Math.min(position, state.doc.length))
    this.view.dispatch({ selection: { anchor: within(start), head: within(end) }, scrollIntoView: true })
  }

  readonly destroy = () => this.view.destroy()
}

/** Plain text in an editable element, with chips that are stepped over, selected and deleted as one. */
export const OrvelComposerEditor: typeof Native.OrvelComposerEditor = ({ ref, ...props }) => {
  const host = useRef<HTMLDivElement>(null)
  const editor = useRef<Editor>(null)
  const latest = useRef(props)

  useLayoutEffect(() => {
    latest.current = props
    editor.current?.update(props)
  })
  useEffect(() => {
    if (host.current === null) return undefined
    const made = new Editor(host.current, latest.current)
    editor.current = made
    return () => {
      editor.current = null
      made.destroy()
    }
  }, [])
  useImperativeHandle(ref, () => ({
    focus: () => editor.current?.focus(),
    blur: () => editor.current?.blur(),
    isFocused: () => editor.current?.isFocused() ?? false,
    setSelection: (start, end) => editor.current?.setSelection(start, end)
  }))

  const { contentInsetVertical, fontSize, lineHeight, maxHeight, minHeight, themeJson } = props
  return (
    <div
      ref={host}
      style={
        {
          ...colours(JSON.parse(themeJson) as ComposerTheme),
          "--inset": `${contentInsetVertical}px`,
          display: "flex",
          minHeight,
          maxHeight,
          fontSize,
          lineHeight: `${lineHeight}px`
        } as CSSProperties
      }
    />
  )
}
