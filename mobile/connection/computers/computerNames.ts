import type { EnvironmentId } from "@quarnix/contracts/identifiers"

// Computers are named after their owner, so a lawyer may well have two of one name. Whoever changes or reinstalls one
// pairs again, and then has two entries too, of which the old one will never connect again. The phone can't tell which it
// is: it shows both, and asks.

/** The name that a computer has by itself. What the phone calls it, `namesOfComputers` says. */
export const displayComputerName = (label: string): string =>
  label
    .trim()
    .replace(/\.local$/i, "")
    .trim()

/** Equal for names that people take for the same. Empty for a computer without a name, which is like no other. */
export const normalizeComputerName = (label: string): string =>
  displayComputerName(label)
    .toLowerCase()
    .replaceAll(/[\s-]+/g, " ")
    .trim()

/** What a computer is called on this phone. */
export interface ComputerName {
  /** Where it stands beside something else: mostly a case, which needs the room. */
  readonly short: string
  /** Where computers themselves are listed, chosen or removed. */
  readonly full: string
  /** Of one that has, or had, another beside it that reads the same. It keeps that, whoever comes and goes. */
  readonly number: number | null
}

/** In letters of half the width of a Chinese one. */
const SHORT_NAME = 14

const widthOf = (text: string): number =>
  [...text].reduce((width, letter) => width + (letter > "\u2E7F" ? 2 : 1), 0)

/** Of a long name, what kind of computer it is says more than whose: a phone has those of one office. */
const shortened = (name: string): string => {
  if (widthOf(name) <= SHORT_NAME) return name
  const kind = /^.+?(?:的|['’]s )(.+)$/.exec(name)?.[1]?.trim() || name
  if (widthOf(kind) <= SHORT_NAME) return kind
  const letters = [...kind]
  while (widthOf(letters.join("")) >= SHORT_NAME) letters.pop()
  return `${letters.join("").trim()}…`
}

/**
 * Those that would read the same, also once they are shortened, have numbers, by the order in which they were paired. No two
 * computers of a phone share one. It stands first, because of a long name the end is cut.
 */
export const namesOfComputers = (
  computers: ReadonlyArray<Pick<ComputerCandidate, "environmentId" | "label">>,
  /** The numbers that they had before, by their ids. */
  kept: Readonly<Record<string, number>> = {}
): ReadonlyMap<EnvironmentId, ComputerName> => {
  const readingOf = ({ label }: Pick<ComputerCandidate, "label">) =>
    normalizeComputerName(shortened(displayComputerName(label)))
  const alike = Map.groupBy(computers, readingOf)
  const taken = new Set<number>()
  const numbers = new Map<EnvironmentId, number>()
  const give = (environmentId: EnvironmentId, number: number) => {
    taken.add(number)
    numbers.set(environmentId, number)
  }
  for (const { environmentId } of computers) {
    const number = kept[environmentId]
    if (number !== undefined && !taken.has(number)) give(environmentId, number)
  }
  return new Map(
    computers.map((computer) => {
      const { environmentId, label } = computer
      const own = displayComputerName(label)
      const isAlike = alike.get(readingOf(computer))!.length > 1
      if (isAlike && !numbers.has(environmentId)) {
        let free = 1
        while (taken.has(free) || alike.has(`电脑${free}`)) free++
        give(environmentId, free)
      }
      const number = numbers.get(environmentId) ?? null
      const name = isAlike
        ? { short: `电脑${number}`, full: [`电脑${number}`, own].filter(Boolean).join(" · ") }
        : { short: shortened(own) || "电脑", full: own || "电脑" }
      return [environmentId, { ...name, number }]
    })
  )
}

export const shouldFollowComputerName = (currentLabel: string, reportedLabel: string): boolean => {
  const reported = reportedLabel.trim()
  return reported !== "" && reported !== currentLabel.trim()
}

export interface ComputerCandidate {
  readonly environmentId: EnvironmentId
  readonly label: string
  /** How its connection is, if that is known. */
  readonly phase?: string | undefined
}

const isConnected = ({ phase }: ComputerCandidate) => phase === "connected"

/** The older entries of a newly paired computer. */
export const findStaleSameNameComputers = (
  candidates: ReadonlyArray<ComputerCandidate>,
  environmentId: EnvironmentId,
  label: string
): ReadonlyArray<ComputerCandidate> => {
  const name = normalizeComputerName(label)
  if (name === "") return []
  return candidates.filter(
    (candidate) =>
      candidate.environmentId !== environmentId &&
      !isConnected(candidate) &&
      normalizeComputerName(candidate.label) === name
  )
}

/** It may be another one, and only sleep: what would go with it is said before she decides. */
export const staleComputerAlertCopy = (name: string, lost: ReadonlyArray<string>) => ({
  title: "手机上还有一台同名的电脑",
  message: [
    `“${name}”现在没有连接。`,
    "如果刚添加的就是它，只是换过或重装过，可以把旧的这条从手机上移除；如果是另一台，请保留。",
    `移除时，${[...lost, "手机上看过的案件和会话"].join("、")}会一起删除，不影响电脑里的数据。`
  ].join("")
})

/** The user is to be asked about the older entries of a newly paired computer. */
export interface StalePromptRequest {
  readonly environmentId: EnvironmentId
  /** The new computer's name, where it is known already. */
  readonly label?: string | undefined
  /** Those that were connected while it was paired: another of its name that sleeps since then is no older entry. */
  readonly awake: ReadonlySet<EnvironmentId>
}

/** One request for each computer. One that knows the name takes the place of one that does not. */
export const enqueueStalePromptRequest = (
  queue: ReadonlyArray<StalePromptRequest>,
  request: StalePromptRequest
): ReadonlyArray<StalePromptRequest> => {
  const waiting = queue.find(({ environmentId }) => environmentId === request.environmentId)
  if (waiting === undefined) return [...queue, request]
  if (waiting.label !== undefined || request.label === undefined) return queue
  return queue.map((other) => (other === waiting ? request : other))
}
