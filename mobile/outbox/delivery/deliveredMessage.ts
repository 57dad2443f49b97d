import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { environmentThreads } from "../../connection/environmentThreads"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"

const LONGEST_WAIT_MS = 15_000

/** A message as its thread has it. Null when it is not there. Rejects when the computer does not say. */
export const deliveredMessage = ({
  environmentId,
  messageId,
  threadId
}: QueuedThreadMessage): Promise<OrchestrationMessage | null> =>
  new Promise((resolve, reject) => {
    const cell = environmentThreads.stateAtom(environmentId, threadId)
    const end = () => {
      clearTimeout(timer)
      // The first notice may come before `unsubscribe` has its value.
      queueMicrotask(() => unsubscribe())
    }
    const timer = setTimeout(() => {
      end()
      reject(new Error("The computer did not say what it has"))
    }, LONGEST_WAIT_MS)
    const unsubscribe = appAtomRegistry.subscribe(
      cell,
      (result) => {
        const state = Option.getOrNull(AsyncResult.value(result))
        if (state?.status !== "live" || state.data === undefined) return
        end()
        resolve(state.data.messages.find(({ id }) => id === messageId) ?? null)
      },
      { immediate: true }
    )
  })
