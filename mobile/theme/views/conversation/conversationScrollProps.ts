import type { ReactElement, Ref } from "react"
import type { RefreshControlProps } from "react-native"

/** The place of a reader who is not at the end. */
export interface ReadingPlace {
  /** The key of the item at the top of the screen. */
  readonly key: string
  /** The distance from the top of the screen to the top of that item: negative if the item begins above the screen. */
  readonly distance: number
}

export interface ConversationScrollRef {
  readonly scrollToEnd: (options: { readonly animated: boolean }) => void
  /** Scrolls there at once, or when the list is shown. */
  readonly scrollTo: (place: ReadingPlace) => void
  /** Scrolls by so many points, towards the end if that is positive. */
  readonly scrollBy: (distance: number) => void
  /** Calls `change`, by which the item grows or shrinks. The top of the item stays where it is on the screen. */
  readonly keepInPlace: (key: string, change: () => void) => void
}

/** The height of a row with a line or two, in points. */
export const USUAL_HEIGHT = 40

export interface ConversationScrollProps<Item> {
  readonly ref?: Ref<ConversationScrollRef> | undefined
  /** The rows, newest last. There is always at least one. */
  readonly items: ReadonlyArray<Item>
  readonly keyOf: (item: Item) => string
  /** A row is drawn anew when its item, or this function, is another one than before. */
  readonly renderItem: (item: Item) => ReactElement
  /** About how high a row is. The list reckons from it how many rows to draw at a time. */
  readonly usualHeight?: number
  /** Shown above the first item. */
  readonly header?: ReactElement | null | undefined
  /** Lets the user refresh by pulling down at the first item. */
  readonly refreshControl?: ReactElement<RefreshControlProps> | undefined
  /** The height that is kept free below the last item, for what floats over it. */
  readonly bottomInset: number
  /** True if a conversation that does not fill the screen stands at its top, and not at its foot. */
  readonly beginsAtTop?: boolean
  /** Whether dragging the list puts the keyboard away. Browsers see to that themselves. */
  readonly dragClosesKeyboard?: boolean
  /** Where the list opens, if not at its end. `remember` is called whenever that place changes. */
  readonly place?:
    | {
        readonly initial: ReadingPlace | null
        readonly remember: (place: ReadingPlace | null) => void
      }
    | undefined
  /** True while the list follows its end as it grows. Scrolling away stops that, and scrolling back resumes it. */
  readonly onFollowChange: (followsEnd: boolean) => void
}
