import type { Repetition } from "../../sandbox/console/repetitions.ts"
import type { CallFault } from "../../sandbox/faults.ts"
import type { SandboxReady } from "../../sandbox/startSandbox.ts"

export type SandboxComputer = SandboxReady["computers"][number]

/** The sandbox's console: what the lawyer's other devices show, and switches that make things go wrong. */
export const consoleOf = (sandbox: SandboxReady) => {
  const call = async (method: string, path: string, body?: object) => {
    const response = await fetch(sandbox.console + path, {
      method,
      // A connection that is kept may be closed by the sandbox at the moment of the next call.
      headers: { connection: "close", ...(body && { "content-type": "application/json" }) },
      ...(body && { body: JSON.stringify(body) })
    })
    if (!response.ok) throw new Error(`${method} ${path} was answered with ${response.status}`)
    const text = await response.text()
    return text === "" ? undefined : JSON.parse(text)
  }
  const inputsOf = (request: string): Promise<ReadonlyArray<any>> =>
    call("GET", `/inputs/${encodeURIComponent(request)}`)
  const countRequests = (request: string): Promise<number> =>
    call("GET", `/counts/${encodeURIComponent(request)}`)
  return {
    smsCode: async (phone: string): Promise<string> =>
      (await call("GET", "/state")).messages.find((message: { phone: string }) => message.phone === phone)
        .code,
    invite: async (): Promise<string> => (await call("GET", "/state")).invites[0].code,
    breakAccount: (...calls: ReadonlyArray<CallFault>) =>
      call("PATCH", "/services/account/faults", { calls }),
    repairAccount: () => call("DELETE", "/services/account/faults"),
    /** Changes the name by which the user with this number is addressed, as she could on another device. */
    callUser: async (number: string, name: string) => {
      const { accounts } = await call("GET", "/state")
      const { id } = accounts.find(({ phone }: { phone: string }) => phone === number)
      await call("POST", `/accounts/${id}/preferred-name`, { name })
    },
    expireAccountTokens: () => call("POST", "/services/account/expire-tokens"),
    /** Publishes the same app as a new release. */
    publishApp: () => call("POST", "/services/app/publish"),
    breakComputer: ({ environmentId }: SandboxComputer, ...calls: ReadonlyArray<CallFault>) =>
      call("PATCH", `/computers/${environmentId}/faults`, { calls }),
    breakAiService: (...calls: ReadonlyArray<CallFault>) => call("PATCH", "/services/ai/faults", { calls }),
    breakMailbox: (...calls: ReadonlyArray<CallFault>) =>
      call("PATCH", "/services/mailbox/faults", { calls }),
    /** Puts the sandbox back as it was at the beginning: all computers are awake, and nothing goes wrong. */
    makeWell: async () => {
      const services = ["account", "app", "mailbox", "relay"].map((name) => `/services/${name}`)
      const computers = sandbox.computers.map(({ environmentId }) => `/computers/${environmentId}`)
      await Promise.all([
        ...[...services, ...computers].map((path) => call("DELETE", `${path}/faults`)),
        ...computers.map((path) => call("POST", `${path}/awake`, { awake: true }))
      ])
    },
    /** Turns these switches of the computer on, and all its others off. */
    switchOn: ({ environmentId }: SandboxComputer, ...on: ReadonlyArray<string>) =>
      call("PATCH", `/computers/${environmentId}/faults`, { on }),
    /** Like `switchOn`, for a service that answers at the app's own address. */
    switchOnService: (service: "app" | "mailbox" | "relay", ...on: ReadonlyArray<string>) =>
      call("PATCH", `/services/${service}/faults`, { on }),
    /** Presses a button of the computer, by its name in the sandbox. */
    pressAt: ({ environmentId }: SandboxComputer, button: string) =>
      call("POST", `/computers/${environmentId}/${button}`),
    /** From now on, every recording is transcribed as this text. */
    say: ({ environmentId }: SandboxComputer, text: string) =>
      call("POST", `/computers/${environmentId}/texts/speech`, { text }),
    /** From now on, the settlement in the loan case reads like this. Without a text, the file is gone. */
    writeSettlement: ({ environmentId }: SandboxComputer, text: string) =>
      call("POST", `/computers/${environmentId}/texts/settlement`, { text }),
    /** Renames the case of the bookshop's tenancy, or makes it again. Without a title, the case is deleted. */
    nameTenancy: ({ environmentId }: SandboxComputer, title: string) =>
      call("POST", `/computers/${environmentId}/texts/tenancy`, { text: title }),
    /** A link serves one phone. */
    newPairingLink: async ({ environmentId }: SandboxComputer): Promise<string> =>
      (await call("POST", `/computers/${environmentId}/pairing-link`)).pairingLink,
    rename: ({ environmentId }: SandboxComputer, label: string) =>
      call("POST", `/computers/${environmentId}/label`, { label }),
    setAwake: ({ environmentId }: SandboxComputer, awake: boolean) =>
      call("POST", `/computers/${environmentId}/awake`, { awake }),
    /** Answers the phone that wants in over the relay. */
    letIn: ({ environmentId }: SandboxComputer, allow: boolean) =>
      call("POST", `/computers/${environmentId}/relay/request`, { allow }),
    /** Has the relay disconnect the phone, and give this reason. */
    letGo: ({ environmentId }: SandboxComputer, notice: string) =>
      call("POST", `/computers/${environmentId}/relay/end`, { notice }),
    /** A computer as the console shows it. */
    shown: async ({ environmentId }: SandboxComputer) =>
      (await call("GET", "/state")).computers.find(
        (computer: SandboxComputer) => computer.environmentId === environmentId
      ),
    /** The input of the last call of that name. */
    toldLast: async (request: string) => (await inputsOf(request))[0],
    /** The inputs of the latest calls of that name, the newest first. */
    inputsOf,
    /** What a phone asked a computer twice within half a second. */
    repetitions: (): Promise<ReadonlyArray<Repetition>> => call("GET", "/repetitions"),
    /** How often something was asked of any server, as the console names it. */
    countRequests,
    /** Counts only the calls from now on: a journey that is tried again finds the sandbox as the first try left it. */
    countFromNow: async (request: string): Promise<() => Promise<number>> => {
      const before = await countRequests(request)
      return async () => (await countRequests(request)) - before
    }
  }
}
