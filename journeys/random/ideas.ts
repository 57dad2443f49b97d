import type { Eyes } from "./eyes.ts"
import { type Office, outsideOfCases, PHONE_ITSELF, TENANCY, TENANCY_TITLE } from "./office.ts"

/** Numbers between 0 and 1 that are the same for each step of a seed, however the steps before it went. */
const numbersFor = (seed: number, step: number) => {
  let state = Math.imul(seed, 0x9e3779b1) ^ Math.imul(step + 1, 0x85ebca6b)
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** How often something comes to her mind, compared with the rest, and the steps among which she then chooses. */
type Idea = readonly [weight: number, steps: ReadonlyArray<string>]

/** Draws steps that are possible on the present screen. */
export const ideasOf = (
  seed: number,
  { cases, computers }: Office,
  { button, caseButton, isListOpen, isThere, readField }: Eyes
) => {
  const places = cases.map(({ place }) => place)
  const [office, travel] = computers.map(({ label }) => label)

  const elsewhere: ReadonlyArray<Idea> = [
    [4, ["back"]],
    [3, ["tab 会话", "tab 会话", "tab 案件"]],
    [3, places.map((place) => `ask-in ${place}`)],
    [1, cases.flatMap(({ paper, place }) => (paper === undefined ? [] : [`ask-about-paper ${place}`]))],
    [1, ["ask-about-result"]],
    [2, ["ask-from-list", ...places.map((place) => `ask-at-computer ${place}`)]],
    [2, ["open-unsent 0", "open-unsent 1", "open-unsent 2"]],
    [2, ["follow cases", "follow calculator"]],
    [3, places.flatMap((place) => ["case", "question", "draft"].map((what) => `follow ${what} ${place}`))],
    [1, ["discard 0", "discard 1", "discard 2"]],
    [1, ["restart"]],
    [1, ["fold open", "fold closed", "turn"]],
    // Computers are awake most of the time.
    [
      2,
      [office, travel].flatMap((computer) => [`sleep ${computer}`, `wake ${computer}`, `wake ${computer}`])
    ],
    [0.7, ["go-offline", "go-online", "go-online", "go-online", "slow-down", "speed-up"]],
    // A computer that is added again stays, and nothing is lost of what was written for it.
    [
      0.5,
      [office, travel].flatMap((computer) => [`remove-computer ${computer}`, `add-computer ${computer}`])
    ],
    [0.3, [`sign-in-at ${travel}`]],
    [1, ["hand-out"]],
    [0.7, [`name-tenancy ${TENANCY}退租`, `name-tenancy ${TENANCY_TITLE}`, "delete-tenancy"]]
  ]

  const possible = async (): Promise<ReadonlyArray<Idea>> => {
    const targets = [PHONE_ITSELF, outsideOfCases(computers[1]), ...places]
    if (await isListOpen())
      return [
        [30, targets.map((place) => `pick ${place}`)],
        [5, ["fold open", "fold closed", "turn"]],
        ...elsewhere
      ]
    const field = await readField()
    if (field === null) return elsewhere
    const isEmpty = field.words.length === 0
    const canChoose = await isThere(caseButton())
    const hasCross = await isThere(button("不关联案件"))
    return [
      [isEmpty ? 60 : 12, ["write", "write", "write", "write", "photograph", "photograph-late", "paste"]],
      [isEmpty ? 0 : 8, ["send", "send", "send", "send-and-end 0", "send-and-end 100", "send-and-end 1000"]],
      [isEmpty ? 0 : 1, ["erase"]],
      [canChoose ? 7 : 0, targets.map((place) => `choose ${place}`)],
      [canChoose ? 5 : 0, ["open-list"]],
      [hasCross ? 3 : 0, ["take-out"]],
      [0.5, ["choose-model"]],
      ...elsewhere
    ]
  }

  /** Some lawyers go back all the time, and others never do. Each of them finds other faults. */
  const habits = elsewhere.map(numbersFor(seed, -1)).map((number) => [0.3, 1, 3][Math.floor(number * 3)]!)

  return async (step: number): Promise<string> => {
    const random = numbersFor(seed, step)
    // What is possible elsewhere comes last, and so has the same number on every screen.
    const ideas = (await possible())
      .toReversed()
      .map(([weight, steps], index) => [weight * (habits[index] ?? 1), steps] as const)
    let left = random() * ideas.reduce((sum, [weight]) => sum + weight, 0)
    const [, steps] = ideas.find(([weight]) => (left -= weight) < 0) ?? ideas[0]!
    return steps[Math.floor(random() * steps.length)]!
  }
}
