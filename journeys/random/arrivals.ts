import { AI_PATHS } from "@quarnix/contracts/ai/aiService"
import { Phone, type PhoneSocket } from "../../sandbox/computers/phone.testing.ts"
import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import { consoleOf, type SandboxComputer } from "../kit/sandboxConsole.ts"
import { wordsIn } from "./ledger.ts"
import { type Office, outsideOfCases, PHONE_ITSELF } from "./office.ts"

/** The project in which a computer keeps conversations that belong to no case. */
const NO_CASE = "veskora-workbench"

/** A question as it arrived. */
interface Arrival {
  readonly place: string
  readonly words: ReadonlyArray<string>
}

/** Questions by their ids, which tell them apart even if they have the same words. */
type Arrivals = ReadonlyArray<readonly [id: string, arrival: Arrival]>

const firstItem = (socket: PhoneSocket, method: string, input: object): Promise<any> =>
  new Promise((resolve, reject) => {
    void socket.subscribe(method, input, resolve)
    void socket.closed.then(() => reject(new Error("The computer has fallen asleep.")))
  })

/** Looks from another phone what was asked in conversations that are new since the last look. */
const watchComputer = async (
  sandbox: SandboxReady,
  computer: SandboxComputer,
  placeOf: (projectId: string) => string
): Promise<() => Promise<Arrivals>> => {
  const { newPairingLink, shown } = consoleOf(sandbox)
  const observer = await Phone.pair(await newPairingLink(computer))
  const read = async <A>(what: (socket: PhoneSocket) => Promise<A>): Promise<A> => {
    const socket = await observer.connect([])
    return what(socket).finally(() => socket.close())
  }
  const threadsAt = async (socket: PhoneSocket): Promise<ReadonlyArray<any>> =>
    (await firstItem(socket, "orchestration.subscribeShell", {})).snapshot.threads

  const known = new Set((await read(threadsAt)).map(({ id }) => id))
  return async () => {
    if (!(await shown(computer)).awake) return []
    return read(async (socket) => {
      const arrivals: Array<Arrivals[number]> = []
      for (const { id: threadId, projectId } of await threadsAt(socket)) {
        if (known.has(threadId)) continue
        const { snapshot } = await firstItem(socket, "orchestration.subscribeThread", { threadId })
        for (const { attachments = [], id, role, text } of snapshot.thread.messages) {
          if (role !== "user") continue
          known.add(threadId)
          const names = attachments.map(({ name }: { readonly name: string }) => name)
          arrivals.push([id, { place: placeOf(projectId), words: wordsIn([text, ...names].join(" ")) }])
        }
      }
      return arrivals
    })
  }
}

/** What the phone has asked the AI service by itself. */
const askedByPhone = async (sandbox: SandboxReady): Promise<Arrivals> =>
  (await consoleOf(sandbox).inputsOf(AI_PATHS.chat)).flatMap(({ messages, requestId }): Arrivals => {
    const { content, role } = messages.at(-1)
    // Once the phone has looked something up for the model, the question comes again, and is not the last message.
    return role === "user"
      ? [[requestId, { place: PHONE_ITSELF, words: wordsIn(JSON.stringify(content)) }]]
      : []
  })

/** Follows where questions arrive. Answers with the places at which each word has arrived so far. */
export const watchArrivals = async (sandbox: SandboxReady, { cases, computers }: Office) => {
  const watched: Array<() => Promise<Arrivals>> = []
  for (const computer of computers) {
    const placeOf = (projectId: string): string => {
      if (projectId === NO_CASE) return outsideOfCases(computer)
      const known = cases.find((each) => each.computer === computer && each.projectId === projectId)
      return known?.place ?? `${projectId}@${computer.label}`
    }
    watched.push(await watchComputer(sandbox, computer, placeOf))
  }
  const arrivals = new Map<string, Arrival>()
  const askedBefore = new Set((await askedByPhone(sandbox)).map(([id]) => id))
  return async (): Promise<ReadonlyMap<string, ReadonlyArray<string>>> => {
    for (const [id, arrival] of await askedByPhone(sandbox))
      if (!askedBefore.has(id)) arrivals.set(id, arrival)
    for (const newest of watched) {
      // A computer may fall asleep in the middle of it, and is asked again later.
      for (const [id, arrival] of await newest().catch((): Arrivals => [])) arrivals.set(id, arrival)
    }
    const places = new Map<string, Array<string>>()
    for (const { place, words } of arrivals.values())
      for (const word of words) places.set(word, [...(places.get(word) ?? []), place])
    return places
  }
}
