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

/**
 * What each computer is called, wherever one is named, chosen or removed. Of several that people would take for the same,
 * each has its number by the order in which they were paired. That stands first, because of a long name the end is cut.
 */
export const namesOfComputers = (
  computers: ReadonlyArray<Pick<ComputerCandidate, "environmentId" | "label">>
): ReadonlyMap<EnvironmentId, string> => {
  const alike = Map.groupBy(computers, ({ label }) => normalizeComputerName(label))
  return new Map(
    computers.map((computer) => {
      const namesakes = alike.get(normalizeComputerName(computer.label)) ?? []
      const kind = namesakes.length > 1 ? `电脑${namesakes.indexOf(computer) + 1}` : ""
      const name = [kind, displayComputerName(computer.label)].filter(Boolean).join(" · ")
      return [computer.environmentId, name || "电脑"]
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
