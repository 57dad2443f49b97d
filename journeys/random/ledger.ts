import { isForNobody } from "./office.ts"

const WORD = /\b[wp]\d+x/g

/** The words and the names of pictures in a text, each once. */
export const wordsIn = (text: string): ReadonlyArray<string> => [...new Set(text.match(WORD))]

export const isPicture = (word: string): boolean => word.startsWith("p")

/** A message field for a new question: for whom it says that the question is, and what stands in it. */
export interface Field {
  readonly place: string
  readonly words: ReadonlyArray<string>
}

/**
 * What must be true of everything that the lawyer writes. Each word belongs to one place: to the client whom the field named when
 * she wrote it, or whom she has chosen for it since.
 */
export class Ledger {
  readonly #homes = new Map<string, string>()
  readonly #deleted = new Set<string>()
  /** Where a case was deleted by its computer. What was written for it may be for nobody since. */
  readonly #gone = new Set<string>()
  readonly faults = new Set<string>()
  #written: number

  constructor(firstNumber: number) {
    this.#written = firstNumber
  }

  /** A new word. Pictures are called by theirs. */
  readonly newWord = (kind: "word" | "picture", place: string): string => {
    const word = `${kind === "word" ? "w" : "p"}${this.#written++}x`
    this.#homes.set(word, place)
    return word
  }
  readonly pictures = (): ReadonlyArray<string> => [...this.#homes.keys()].filter(isPicture)

  /** She has chosen this place for these words. */
  readonly move = (words: Iterable<string>, place: string): void => {
    for (const word of words) this.#homes.set(word, place)
  }
  readonly delete = (words: Iterable<string>): void => {
    for (const word of words) this.#deleted.add(word)
  }
  readonly caseIsGone = (place: string): void => void this.#gone.add(place)

  readonly #isWrongAt = (place: string, word: string): boolean => {
    const home = this.#homes.get(word)
    if (home === undefined || home === place) return false
    return !(isForNobody(place) && this.#gone.has(home))
  }

  /** Words that stand in a field for somebody else, or were deleted. */
  readonly wrongIn = ({ place, words }: Field): ReadonlyArray<string> =>
    words.filter((word) => {
      // The app may ask another computer once the first has gone, as long as the field says so and no client is concerned.
      const isStillForNobody = isForNobody(place) && isForNobody(this.#homes.get(word) ?? place)
      return this.#deleted.has(word) || (!isStillForNobody && this.#isWrongAt(place, word))
    })

  readonly checkField = (field: Field, where = "the field"): void => {
    for (const word of this.wrongIn(field)) {
      const about = this.#deleted.has(word) ? "which she has deleted" : `for ${this.#homes.get(word)}`
      this.faults.add(`${word}, ${about}, stands in ${where} for ${field.place}`)
    }
    // One fault is told once, and a question whose case is gone is for nobody from now on.
    this.move(field.words, field.place)
  }

  /** Each word with the places at which it has arrived. */
  readonly checkArrivals = (arrivals: ReadonlyMap<string, ReadonlyArray<string>>): void => {
    for (const [word, places] of arrivals) {
      if (!this.#homes.has(word)) continue
      if (places.length > 1) this.faults.add(`${word} arrived more than once: at ${places.join(", ")}`)
      if (this.#deleted.has(word)) this.faults.add(`${word}, which she has deleted, arrived at ${places[0]}`)
      else if (places.some((place) => this.#isWrongAt(place, word)))
        this.faults.add(`${word}, for ${this.#homes.get(word)}, arrived at ${places.join(", ")}`)
    }
  }

  /** In the end, each word has arrived, or is still there to be sent. */
  readonly checkAll = (
    arrivals: ReadonlyMap<string, unknown>,
    kept: ReadonlyMap<string, ReadonlyArray<string>>
  ): void => {
    for (const [word, home] of this.#homes) {
      if (this.#deleted.has(word)) continue
      const where = [...(arrivals.has(word) ? ["where it was sent"] : []), ...(kept.get(word) ?? [])]
      if (where.length === 0) this.faults.add(`${word}, for ${home}, is lost`)
      if (where.length > 1) this.faults.add(`${word}, for ${home}, is there twice: ${where.join(", ")}`)
    }
  }
}
