import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import type { SandboxComputer } from "../kit/sandboxConsole.ts"

/** The place of a question that is about no client, and that the phone answers by itself. */
export const PHONE_ITSELF = "对话"

/** The place of a question that is about no client, and that this computer answers. */
export const outsideOfCases = ({ label }: Pick<SandboxComputer, "label">): string =>
  `${PHONE_ITSELF}@${label}`

export const isForNobody = (place: string): boolean => place.startsWith(PHONE_ITSELF)

/** A client's case, as the lawyer finds it on her phone. */
export interface Case {
  /** The client, and the computer that has the case: `沈采薇@办公室电脑`. */
  readonly place: string
  readonly client: string
  readonly computer: SandboxComputer
  readonly projectId: string
  /** A paper in its folder. */
  readonly paper?: string
}

/** The case that is renamed, deleted and made again on the console. */
export const TENANCY = "溪午书店"
export const TENANCY_TITLE = "溪午书店与栖云置业租赁合同"

/** What the random lawyer works with: two computers, and four cases on them. */
export const officeOf = (sandbox: SandboxReady) => {
  const [atOffice, , , onTravel] = sandbox.computers as [SandboxComputer, unknown, unknown, SandboxComputer]
  const of = (client: string, computer: SandboxComputer, more: Pick<Case, "projectId" | "paper">) => ({
    place: `${client}@${computer.label}`,
    client,
    computer,
    ...more
  })
  const loan = { projectId: "民间借贷-周砚秋", paper: "起诉状" }
  const cases: ReadonlyArray<Case> = [
    of("沈采薇", atOffice, { projectId: "离婚-沈采薇", paper: "谈话记录" }),
    of(TENANCY, atOffice, { projectId: "房屋租赁-溪午书店" }),
    of("周砚秋", atOffice, loan),
    of("周砚秋", onTravel, loan)
  ]
  /** The computers that the phone knows. She removes some, and adds them again. */
  const paired = new Set([atOffice, onTravel])
  return {
    computers: [atOffice, onTravel] as const,
    paired,
    cases,
    /** Whether the other computer has a case of the same name. The phone then names the computer, too. */
    hasNamesake: ({ client, computer }: Case): boolean =>
      cases.some(
        (other) => other.client === client && other.computer !== computer && paired.has(other.computer)
      ),
    caseAt: (place: string): Case => cases.find((each) => each.place === place)!,
    computerCalled: (label: string) => (label === onTravel.label ? onTravel : atOffice)
  }
}

export type Office = ReturnType<typeof officeOf>
