import { makePasses } from "@quarnix/shared/passes"
import * as Atom from "effect/reactivity/Atom"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { subscribeQuickChats } from "../store/quickChatDatabase"

export interface Read<A> {
  /** Null before the first answer. */
  readonly value: A | null
  readonly isRead: boolean
  /** A sentence for the user. The value before it stays. */
  readonly error: string | null
}

export interface StoreReading<A> {
  readonly read: () => Promise<A>
  /** A part that is there sooner, to begin with. */
  readonly readFirst?: () => Promise<A>
  /** Subscribes to what changes the answer besides the conversations. Returns what ends the subscription. */
  readonly follow?: (listener: () => void) => () => void
  /** For the user, where the failure has no words for her. */
  readonly failure: string
}

/** What the store says, read anew after each change. Changes that come while it is read are read together. */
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
