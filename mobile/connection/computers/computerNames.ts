import type { EnvironmentId } from "@quarnix/contracts/identifiers"

// A lawyer who changes or reinstalls the computer pairs again, and then has two entries of one name: the new one, and
// one that will never connect again.

/** The one way to show a computer's name. */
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

/** Pickers leave these out: a connected computer has the same name. */
export const hiddenStaleEnvironmentIds = (
  candidates: ReadonlyArray<ComputerCandidate>
): ReadonlySet<EnvironmentId> => {
  const connected = new Set(candidates.filter(isConnected).map(({ label }) => normalizeComputerName(label)))
  connected.delete("")
  return new Set(
    candidates
      .filter((candidate) => !isConnected(candidate) && connected.has(normalizeComputerName(candidate.label)))
      .map(({ environmentId }) => environmentId)
  )
}

/** What was written for them and has not been sent goes with them. */
export const staleComputersAlertCopy = (
  computers: ReadonlyArray<Pick<ComputerCandidate, "label">>,
  hasUnsent: boolean
) => {
  const names = [...new Set(computers.map(({ label }) => displayComputerName(label)))]
    .map((name) => `“${name}”`)
    .join("、")
  const [title, them, those] =
    computers.length > 1
      ? [`发现 ${computers.length} 台同名的旧电脑`, "它们", "那些"]
      : ["发现一台同名的旧电脑", "它", "那台"]
  const deleted = hasUnsent ? "手机上的连接记录和还没发出的消息会一起删除" : "只删除手机上的连接记录"
  return {
    title,
    message: `${names}已经连不上了，可能是换过电脑或重装过。要把${them}从手机上移除吗？${deleted}，不影响${those}电脑里的数据。`
  }
}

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
