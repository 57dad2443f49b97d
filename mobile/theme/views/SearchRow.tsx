import {
  type ComponentRef,
  createContext,
  startTransition,
  use,
  useEffect,
  useEffectEvent,
  useRef,
  useState
} from "react"
import { Pressable, type TextInput, View } from "react-native"
import { AppText } from "../text/AppText"
import { SearchField } from "./SearchField"

/** The page around the field must be shown before the field can take the focus. */
const FOCUS_AFTER_MS = 250

/** Moves the page that a search scrolls with to its top. Otherwise, the field would take the focus behind the page's bar. */
export const ToTopContext = createContext<() => void>(() => undefined)

/** A search field over a list. A button elsewhere may lead to it. */
export function SearchRow({
  focusVersion = 0,
  label,
  onCancel,
  onChange,
  value
}: {
  readonly label: string
  readonly value: string
  readonly onChange: (value: string) => void
  /** Every new value moves the focus into the field, except 0. */
  readonly focusVersion?: number
  /** Closes the search. Without it, the field is always there. */
  readonly onCancel?: (() => void) | undefined
}) {
  const fieldRef = useRef<ComponentRef<typeof TextInput>>(null)
  const [text, setText] = useState(value)
  // The field shows each letter at once. The rows may follow later, because a slow phone draws them more slowly than
  // one types.
  const change = (next: string) => {
    setText(next)
    startTransition(() => onChange(next))
  }
  const toTop = use(ToTopContext)
  const focus = useEffectEvent(() => {
    toTop()
    fieldRef.current?.focus()
  })
  useEffect(() => {
    if (focusVersion === 0) return
    const timer = setTimeout(() => focus(), FOCUS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [focusVersion])
  return (
    <View className="flex-row items-center gap-1 px-4 py-1">
      <SearchField fieldRef={fieldRef} label={label} value={text} onChange={change} onCancel={onCancel} />
      {onCancel && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="取消搜索"
          onPress={onCancel}
          className="h-12 justify-center pl-3 active:opacity-60"
        >
          <AppText className="text-base">取消</AppText>
        </Pressable>
      )}
    </View>
  )
}
