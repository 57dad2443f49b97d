import { BEING_CONNECTED } from "@quarnix/client-runtime/connection/presentation"
import { absenceOf, isBeingConnected, type TabEnvironments } from "../../connection/computers/tabEnvironments"
import { awayText, withAge } from "../../workbench/rules/lastSynced"

// One line under the title of the cases: how many there are, and from when.

export interface CasesSubrow {
  readonly online: boolean
  readonly text: string
}

const nameOf = ({ label }: { readonly label: string }) => label || "电脑"

export const buildCasesSubrow = ({
  caseCount,
  environments: computers,
  isBeingRead,
  isListed,
  lastSyncedAt,
  now,
  older = ""
}: TabEnvironments & {
  readonly caseCount: number
  /** True once each computer has listed its cases, now or earlier. */
  readonly isListed: boolean
  readonly lastSyncedAt: string | null
  readonly now: number
  /** Names the computers whose copy is even older. */
  readonly older?: string
}): CasesSubrow => {
  const [first] = computers
  if (isBeingRead || isBeingConnected(computers)) {
    // Until the cases that the phone has kept are read, nobody knows how many there are.
    const count = isListed && caseCount > 0 ? `${caseCount} 个在办 · ` : ""
    return { online: false, text: count + BEING_CONNECTED }
  }
  if (first === undefined) return { online: false, text: `${caseCount} 个在办 · 还没连电脑` }

  const connected = computers.filter(({ connectionState }) => connectionState === "connected")
  if (connected.length === 0) {
    const isPhoneOffline = first.connectionState === "offline"
    const away = computers.map((computer) => ({ name: nameOf(computer), absence: absenceOf(computer) }))
    const why = awayText(away, isPhoneOffline)
    // A computer may have gone before its list of cases came. Then there is no copy of it, and an empty list has no age.
    const hasCopy = isListed || caseCount > 0
    return { online: false, text: hasCopy ? withAge(why, lastSyncedAt, now) + older : why }
  }
  const names = connected.map(nameOf)
  const there = names.length > 2 ? `${names[0]} 等 ${names.length} 台在线` : `${names.join("、")} 在线`
  const count = isListed ? `${caseCount} 个在办 · ` : ""
  return { online: true, text: `${count}${computers.length} 台电脑 · ${there}` }
}
