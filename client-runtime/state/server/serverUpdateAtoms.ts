import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import type {
  ServerLifecycleStreamEvent,
  ServerLifecycleStreamReadyEvent
} from "@quarnix/contracts/server/serverLifecycle"
import type { ServerSelfUpdateInput, ServerSelfUpdateResult } from "@quarnix/contracts/server/updates"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import type { AtomRegistry } from "effect/reactivity/AtomRegistry"
import * as Stream from "effect/Stream"
import { EnvironmentRegistry } from "../../connection/registry.ts"
import { LONG_WORK_LIMIT, request, runStream, subscribe } from "../../rpc/environmentRpc.ts"
import { createRuntimeCommand, scheduleAtomCommandEffect } from "../commands.ts"
import type { AtomCommandScheduler } from "../commandScheduler.ts"
import type { ConnectionRuntime, EnvironmentInput } from "../environmentCells.ts"
import { SERVER_CHANGES } from "./serverCommands.ts"
import {
  nudgeReconnectDuringUpdateRestart,
  observeReconnect,
  RESTART_WAIT,
  runDesktopCommitWithReconnectObserver,
  waitForDesktopUpdateTarget
} from "./serverRestart.ts"
import {
  awaitsDesktopCommit,
  IDLE_SERVER_UPDATE,
  isLegacyUpdateHandoffLoss,
  matchesServerUpdateResumeEvent,
  resolveServerUpdateProgressResult,
  type RunningServerUpdate,
  ServerUpdateResumeTimeoutError,
  type ServerUpdateState,
  serverUpdateStateForProgressEvent,
  serverUpdateStateForServerVersion,
  validateServerUpdateReadyEvent
} from "./serverUpdate.ts"

type UpdateInput = EnvironmentInput<ServerSelfUpdateInput>

const failureMessage = (cause: Cause.Cause<unknown>): string => {
  const error = cause.reasons.find(Cause.isFailReason)?.error ?? cause.reasons.find(Cause.isDieReason)?.defect
  return error instanceof Error ? error.message : "Server update failed."
}

/** Updates the server of a computer, and follows it until it is back on the new version. */
export const createServerUpdateAtoms = <R, ER>(
  runtime: ConnectionRuntime<R, ER>,
  {
    configValueAtom,
    serverChanges
  }: {
    readonly configValueAtom: (environmentId: EnvironmentId) => Atom.Atom<ServerConfig | null>
    readonly serverChanges: AtomCommandScheduler
  }
) => {
  const states = Atom.family((environmentId: EnvironmentId) =>
    Atom.make<ServerUpdateState>(IDLE_SERVER_UPDATE).pipe(
      Atom.withLabel(`environment-data:server:update-state:${environmentId}`)
    )
  )
  const shownStates = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) =>
      serverUpdateStateForServerVersion(
        get(states(environmentId)),
        get(configValueAtom(environmentId))?.environment.serverVersion ?? null
      )
    ).pipe(Atom.withLabel(`environment-data:server:update-state-value:${environmentId}`))
  )
  const idle = Atom.make((): ServerUpdateState => IDLE_SERVER_UPDATE).pipe(
    Atom.withLabel("environment-data:server:update-state:empty")
  )

  const update = Effect.fnUntraced(function* ({ environmentId, input }: UpdateInput, cells: AtomRegistry) {
    const environments = yield* EnvironmentRegistry
    const stateChanges = environments.stateChanges(environmentId)
    // Kept open, so that it is known what the server can do also where no screen shows it.
    const config = configValueAtom(environmentId)
    yield* Effect.acquireRelease(
      Effect.sync(() => cells.mount(config)),
      (unmount) => Effect.sync(unmount)
    )
    const currentVersion = () => cells.get(config)?.environment.serverVersion ?? input.targetVersion

    let step: RunningServerUpdate = {
      status: "running",
      stage: "downloading",
      fromVersion: currentVersion(),
      targetVersion: input.targetVersion
    }
    const show = (next: Partial<RunningServerUpdate>) => {
      step = { ...step, ...next }
      cells.set(states(environmentId), step)
    }
    show({})
    yield* Effect.addFinalizer((exit) =>
      Effect.sync(() => {
        const failed = Exit.isFailure(exit) && !Cause.hasInterruptsOnly(exit.cause)
        cells.set(
          states(environmentId),
          failed ? { ...step, status: "failed", message: failureMessage(exit.cause) } : IDLE_SERVER_UPDATE
        )
      })
    )

    const askWithProgress = Effect.gen(function* () {
      let accepted: ServerSelfUpdateResult | undefined
      const end = yield* environments
        .runStream(environmentId, runStream(WS_METHODS.serverUpdateServerWithProgress, input))
        .pipe(
          Stream.runForEach((event) =>
            Effect.sync(() => {
              if (event.type === "complete") accepted = event.result
              show(serverUpdateStateForProgressEvent(event, step))
            })
          ),
          Effect.exit
        )
      return yield* resolveServerUpdateProgressResult(input.targetVersion, accepted, end)
    })

    const ask = environments
      .run(environmentId, request(WS_METHODS.serverUpdateServer, input, LONG_WORK_LIMIT))
      .pipe(
        Effect.catchCause((cause) => {
          const method = cells.get(config)?.environment.capabilities.serverSelfUpdate
          return isLegacyUpdateHandoffLoss(cause) && (method === "boot-service" || method === "respawn")
            ? Effect.succeed<ServerSelfUpdateResult>({ targetVersion: input.targetVersion, method })
            : Effect.failCause(cause)
        })
      )

    const commitDesktopUpdate = (requestId: string) =>
      environments.run(
        environmentId,
        request(WS_METHODS.serverCommitDesktopUpdate, { requestId }, LONG_WORK_LIMIT)
      )

    /** Gives the result, and an effect that waits for the reconnect if the commit has cost the connection. */
    const changeServer = Effect.gen(function* () {
      show({ fromVersion: currentVersion() })
      const reportsProgress = cells.get(config)?.environment.capabilities.serverSelfUpdateProgress === true
      const result = yield* reportsProgress ? askWithProgress : ask
      let reconnected: Effect.Effect<void, Cause.TimeoutError> = Effect.void
      if (awaitsDesktopCommit(result)) {
        const next = yield* observeReconnect(stateChanges)
        const commit = yield* Effect.exit(commitDesktopUpdate(result.desktopUpdateToken!))
        if (Exit.isFailure(commit)) {
          if (!isLegacyUpdateHandoffLoss(commit.cause)) return yield* Effect.failCause(commit.cause)
          reconnected = next
        }
      }
      show({ targetVersion: result.targetVersion, stage: "resuming" })
      return { result, reconnected }
    })

    const { reconnected, result } = yield* scheduleAtomCommandEffect(
      cells,
      serverChanges,
      SERVER_CHANGES,
      { environmentId },
      changeServer
    )
    yield* Effect.forkScoped(
      nudgeReconnectDuringUpdateRestart({ stateChanges, retryNow: environments.retryNow(environmentId) })
    )
    yield* reconnected

    const resumeTimeout = new ServerUpdateResumeTimeoutError({
      environmentId,
      targetVersion: result.targetVersion
    })
    const isResumed = (event: ServerLifecycleStreamEvent): event is ServerLifecycleStreamReadyEvent =>
      event.type === "ready" && matchesServerUpdateResumeEvent(result, event)
    const ready = environments
      .followStream(environmentId, subscribe(WS_METHODS.subscribeServerLifecycle, {}))
      .pipe(
        Stream.filter(isResumed),
        Stream.runHead,
        Effect.flatMap(Option.match({ onNone: () => Effect.fail(resumeTimeout), onSome: Effect.succeed })),
        Effect.timeoutOrElse({ duration: RESTART_WAIT, orElse: () => Effect.fail(resumeTimeout) })
      )
    const event = yield* awaitsDesktopCommit(result)
      ? waitForDesktopUpdateTarget(
          result.targetVersion,
          ready,
          runDesktopCommitWithReconnectObserver(stateChanges, commitDesktopUpdate(result.desktopUpdateToken!))
        )
      : ready
    yield* validateServerUpdateReadyEvent(result, event)
    return result
  }, Effect.scoped)

  return {
    updateStateAtom: (environmentId: EnvironmentId | null): Atom.Atom<ServerUpdateState> =>
      environmentId === null ? idle : shownStates(environmentId),
    updateServer: createRuntimeCommand(runtime, {
      label: "environment-data:server:update-server",
      concurrency: SERVER_CHANGES,
      execute: update
    })
  }
}
