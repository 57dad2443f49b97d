import { isForNobody } from "./office.ts"

/** The app gives this name to a picture that was pasted. She pastes one at most. */
export const PASTED = "图片"

const WORD = new RegExp(`\\b[wp]\\d+x|${PASTED}(?=\\.png)`, "g")

/** The words and the names of pictures in a text, each once. */
export const wordsIn = (text: string): ReadonlyArray<string> => [...new Set(text.match(WORD))]

export const isPicture = (word: string): boolean => word.startsWith("p") || word === PASTED

/** More pictures stay in their case if a question is taken out of it. */
const MOST_PICTURES_FOR_PHONE = 5

/** A message field for a new question: for whom it says that the question is, and what stands in it. */
export interface Field {
  readonly place: string
  /** The words in the field, and the name of the picture for which it waits. */
  readonly words: ReadonlyArray<string>
  /** True if the field waits for a picture, and none is on its way. */
  readonly awaitsNothing: boolean
}

/**
 * What must be true of everything that the lawyer writes. Each word belongs to one place: to the client whom the field named when
 * she wrote it, or whom she has chosen for it since.
 */
export class Ledger {
  readonly #homes = new Map<string, string>()
  readonly #deleted = new Set<string>()
  /** The deleted words that may have been sent before. */
  readonly #perhapsSent = new Set<string>()
  /** The places whose case was deleted by its computer. What was written there may be for nobody since. */
  readonly #gone = new Set<string>()
  readonly faults = new Set<string>()
  /** The picture that she has chosen, and that another app has not handed out yet. */
  awaited: string | null = null
  #written: number

  constructor(firstNumber: number) {
    this.#written = firstNumber
  }

  /** Gives a new word, which for a picture is its name. */
  readonly newWord = (kind: "word" | "picture", place: string): string => {
    const word = `${kind === "word" ? "w" : "p"}${this.#written++}x`
    this.#homes.set(word, place)
    return word
  }
  /** Notes that she pastes a picture. False if she has pasted one before. */
  readonly paste = (place: string): boolean => {
    if (this.#homes.has(PASTED)) return false
    this.#homes.set(PASTED, place)
    return true
  }
  readonly pictures = (): ReadonlyArray<string> => [...this.#homes.keys()].filter(isPicture)

  /** She has chosen this place for these words. */
  readonly move = (words: Iterable<string>, place: string): void => {
    for (const word of words) this.#homes.set(word, place)
  }
  readonly delete = (words: Iterable<string>, isPerhapsSent = false): void => {
    for (const word of words) {
      this.#deleted.add(word)
      if (isPerhapsSent) this.#perhapsSent.add(word)
    }
  }
  readonly caseIsGone = (place: string): void => void this.#gone.add(place)
  /** She has removed the computer, and with it all that she wrote for it. */
  readonly computerIsGone = (label: string): void =>
    this.delete(
      [...this.#homes].flatMap(([word, home]) => (home.endsWith(`@${label}`) ? [word] : [])),
      true
    )

  readonly #isWrongAt = (place: string, word: string): boolean => {
    const home = this.#homes.get(word)
    if (home === undefined || home === place) return false
    return !(isForNobody(place) && this.#gone.has(home))
  }

  /** What is wrong with a field: it has words that are for somebody else or were deleted, or it can never be sent. */
  readonly wrongIn = ({ awaitsNothing, place, words }: Field, where = "the field"): ReadonlyArray<string> => [
    ...words.flatMap((word) => {
      if (this.#deleted.has(word)) return [`${word}, which she has deleted, stands in ${where} for ${place}`]
      const home = this.#homes.get(word) ?? place
      // The app may ask another computer once the first has gone, as long as the field says so and no client is concerned.
      const isStillForNobody = isForNobody(place) && isForNobody(home)
      if (isStillForNobody || !this.#isWrongAt(place, word)) return []
      return [`${word}, for ${home}, stands in ${where} for ${place}`]
    }),
    ...(awaitsNothing ? [`${where} for ${place} waits for a picture that will never come`] : [])
  ]

  readonly checkField = (field: Field, where?: string): void => {
    for (const fault of this.wrongIn(field, where)) this.faults.add(fault)
    // One fault is told once, and a question whose case is gone is for nobody from now on.
    this.move(field.words, field.place)
  }

  /** She has chosen another place for the question in a field. All that stood there must have come along. */
  readonly checkMoved = (before: Field, now: Field): void => {
    const pictures = before.words.filter(isPicture).slice(0, MOST_PICTURES_FOR_PHONE)
    for (const word of [...before.words.filter((each) => !isPicture(each)), ...pictures])
      if (!now.words.includes(word))
        this.faults.add(`${word} has not come along from ${before.place} to ${now.place}`)
  }

  /** Each word with the places at which it has arrived. */
  readonly checkArrivals = (arrivals: ReadonlyMap<string, ReadonlyArray<string>>): void => {
    for (const [word, places] of arrivals) {
      if (!this.#homes.has(word)) continue
      if (places.length > 1) this.faults.add(`${word} arrived more than once: at ${places.join(", ")}`)
      if (this.#deleted.has(word) && !this.#perhapsSent.has(word))
        this.faults.add(`${word}, which she has deleted, arrived at ${places[0]}`)
      else if (places.some((place) => this.#isWrongAt(place, word)))
        this.faults.add(`${word}, for ${this.#homes.get(word)}, arrived at ${places.join(", ")}`)
    }
  }

  /** Words that have not arrived, and that she has not found on the phone. */
  readonly missing = (...places: ReadonlyArray<ReadonlyMap<string, unknown>>): ReadonlyArray<string> =>
    [...this.#homes.keys()].filter(
      (word) => !this.#deleted.has(word) && !places.some((found) => found.has(word))
    )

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
