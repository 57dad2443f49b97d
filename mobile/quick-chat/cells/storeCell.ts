import { makePasses } from "@quarnix/shared/passes"
import * as Atom from "effect/reactivity/Atom"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { subscribeQuickChats } from "../store/quickChatDatabase"

export interface Read<A> {
  /** Null before the first answer. */
  readonly value: A | null
  readonly isRead: boolean
  /** A sentence for the user, if the last reading failed. The value from before is kept. */
  readonly error: string | null
}

export interface StoreReading<A> {
  readonly read: () => Promise<A>
  /** A part that is there sooner, to begin with. */
  readonly readFirst?: () => Promise<A>
  /** Calls the listener when something other than a conversation changes the value. Returns a function that unsubscribes. */
  readonly follow?: (listener: () => void) => () => void
  /** The sentence for the user if an error has none of its own. */
  readonly failure: string
}

/** A cell with a value from the store. It is read again after each change; changes during a reading lead to one more reading. */
export const storeCell = <A>(
  label: string,
  { failure, follow, read, readFirst }: StoreReading<A>
): Atom.Atom<Read<A>> =>
  Atom.make<Read<A>>((get) => {
    let shown: Read<A> = { value: null, isRead: false, error: null }
    let hasEnded = false

    const show = (change: Partial<Read<A>>) => {
      shown = { ...shown, isRead: true, ...change }
      if (!hasEnded) get.setSelf(shown)
    }
    const readAnew = makePasses(async () => {
      if (hasEnded) return
      try {
        if (!shown.isRead && readFirst !== undefined) show({ value: await readFirst() })
        show({ value: await read(), error: null })
      } catch (error) {
        show({ error: userFacingErrorText(error, failure) })
      }
    })
    const ends = [subscribeQuickChats, follow].map((subscribe) => subscribe?.(() => void readAnew()))
    get.addFinalizer(() => {
      hasEnded = true
      for (const end of ends) end?.()
    })
    void readAnew()
    return shown
  }).pipe(Atom.withLabel(label))
