import type { EnvironmentId } from "@quarnix/contracts/identifiers"

// A lawyer may have two computers of one name, because computers are named after their owner. A computer that was replaced
// or reinstalled is paired again, and also has two entries: the old one will never connect again. The phone can't tell
// which of both it is, so it shows both entries, and asks.

/** The computer's own name, without ".local". `namesOfComputers` has the name that the phone shows. */
export const displayComputerName = (label: string): string =>
  label
    .trim()
    .replace(/\.local$/i, "")
    .trim()

/** Equal for names that people take for the same, such as "MacBook-Pro.local" and "macbook pro". Empty if there is none. */
export const normalizeComputerName = (label: string): string =>
  displayComputerName(label)
    .toLowerCase()
    .replaceAll(/[\s-]+/g, " ")
    .trim()

/** What a computer is called on this phone. */
export interface ComputerName {
  /** The name beside something else, mostly a case, which needs the room. */
  readonly short: string
  /** The name where computers themselves are listed, chosen or removed. */
  readonly full: string
  /** Tells computers apart whose names read the same. It stays when the other computer is removed. */
  readonly number: number | null
}

/** The greatest length of a short name, in letters of half the width of a Chinese one. */
const SHORT_NAME = 14

const widthOf = (text: string): number =>
  [...text].reduce((width, letter) => width + (letter > "\u2E7F" ? 2 : 1), 0)

/** "张律师的MacBook Pro" becomes "MacBook Pro": the computers of a phone belong to one office anyway. */
const shortened = (name: string): string => {
  if (widthOf(name) <= SHORT_NAME) return name
  const kind = /^.+?(?:的|['’]s )(.+)$/.exec(name)?.[1]?.trim() || name
  if (widthOf(kind) <= SHORT_NAME) return kind
  const letters = [...kind]
  while (widthOf(letters.join("")) >= SHORT_NAME) letters.pop()
  return `${letters.join("").trim()}…`
}

/**
 * Computers whose names read the same, perhaps only once they are shortened, get numbers in the order of their pairing. No
 * two computers of a phone share a number. It stands before the name, because a long name loses its end.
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
  /** The state of the computer's connection, if that is known. */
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

/** The older entry may be another computer that is asleep, so the lawyer reads what would be deleted with it. */
export const staleComputerAlertCopy = (name: string, lost: ReadonlyArray<string>) => ({
  title: "手机上还有一台同名的电脑",
  message: [
    `“${name}”现在没有连接。`,
    "如果刚添加的就是它，只是换过或重装过，可以把旧的这条从手机上移除；如果是另一台，请保留。",
    `移除时，${[...lost, "手机上看过的案件和会话"].join("、")}会一起删除，不影响电脑里的数据。`
  ].join("")
})

/** A request to ask the user about the older entries of a newly paired computer. */
export interface StalePromptRequest {
  readonly environmentId: EnvironmentId
  /** The new computer's name, where it is known already. */
  readonly label?: string | undefined
  /** Computers that were connected during the pairing. One of the same name is another computer, even if it sleeps by now. */
  readonly awake: ReadonlySet<EnvironmentId>
}

/**
 * Adds a request to the queue, which has one for each computer. A request that knows the name takes the place of one that does
 * not.
 */
export const enqueueStalePromptRequest = (
  queue: ReadonlyArray<StalePromptRequest>,
  request: StalePromptRequest
): ReadonlyArray<StalePromptRequest> => {
  const waiting = queue.find(({ environmentId }) => environmentId === request.environmentId)
  if (waiting === undefined) return [...queue, request]
  if (waiting.label !== undefined || request.label === undefined) return queue
  return queue.map((other) => (other === waiting ? request : other))
}
