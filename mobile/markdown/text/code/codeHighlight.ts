import { useAtomValue } from "@effect/atom-react/Hooks"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import type { CodeLine } from "./highlightCode"

const IDLE_MS = 300_000

/** Longer code gets no colours: finding them would hold up the screen. */
const LONGEST_CODE = 20_000

const nothing = Atom.make(AsyncResult.initial<never, never>())

/** The same code is highlighted once, however often it is shown. */
const markdownCodeHighlightAtom = Atom.family((key: string) => {
  const [language, code] = JSON.parse(key) as [string, string]
  return Atom.make(
    Effect.tryPromise(async () => (await import("./highlightCode")).highlightCode(code, language))
  ).pipe(Atom.setIdleTTL(IDLE_MS), Atom.withLabel(`markdown-code:${language}`))
})

/** The lines of a code in colours, once they are known; null until then, and for a language that nobody knows. */
export const useMarkdownCodeHighlight = (code: string, language: string): ReadonlyArray<CodeLine> | null => {
  const isShort = code.length <= LONGEST_CODE
  const result = useAtomValue(isShort ? markdownCodeHighlightAtom(JSON.stringify([language, code])) : nothing)
  return Option.getOrNull(AsyncResult.value(result))
}
