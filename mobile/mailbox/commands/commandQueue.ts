import { loadOnce } from "@quarnix/shared/loadOnce"
import { makeTurns } from "@quarnix/shared/turns"
import type { QueuedOfflineCommand } from "./queuedCommand"

type Commands = ReadonlyArray<QueuedOfflineCommand>

export interface CommandQueueOptions {
  readonly load: () => Promise<Commands>
  readonly save: (commands: Commands) => Promise<void>
  /** Notes at once what is still to be saved, in case the app ends before that. Null when all is saved. */
  readonly noteUnsaved: (commands: Commands | null) => void
  /** Called with the commands that screens show as waiting, whenever these have changed. */
  readonly onChange: (commands: Commands) => void
}

/** All commands in the order in which they were decided, and their file. */
export const createCommandQueue = ({ noteUnsaved, onChange, ...file }: CommandQueueOptions) => {
  const inTurn = makeTurns()
  let queue: Commands = []
  /** What the file holds. It falls behind while the disk is full. */
  let saved = queue
  let shown = queue
  const held = new Set<string>()

  const isHeld = ({ envelopeId }: QueuedOfflineCommand) => held.has(envelopeId)

  /** Screens take a while to draw, and the disk would wait for that. So they hear only of what they show. */
  const show = () => {
    const next = queue.filter(
      (command) => (command.state === "waiting" || command.state === "posted") && !isHeld(command)
    )
    if (next.length === shown.length && next.every((command, place) => command === shown[place])) return
    shown = next
    onChange(next)
  }

  const load = loadOnce(async () => {
    queue = saved = await file.load()
    show()
  })

  const save = () => {
    // At once, because what is being saved already comes first.
    noteUnsaved(queue)
    return inTurn(async () => {
      const saving = queue
      try {
        await file.save(saving)
        saved = saving
      } finally {
        // A command that could not be saved was reported as failed. The next start must not find it.
        noteUnsaved(saving === queue ? null : queue)
      }
    })
  }

  /** Changes the queue at once. Resolves when it has been saved. */
  const change = (next: (commands: Commands) => Commands) => {
    queue = next(queue)
    show()
    return save()
  }

  return {
    all: () => queue,
    find: (envelopeId: string) => queue.find((command) => command.envelopeId === envelopeId),
    load,
    change,

    /** Changes each command, or removes it with null. Never rejects: what a full disk refuses, the next `flush` writes. */
    update: (next: (command: QueuedOfflineCommand) => QueuedOfflineCommand | null) =>
      change((commands) => commands.flatMap((command) => next(command) ?? [])).catch(() => undefined),

    /** Resolves once everything is on the disk that was decided before. */
    flush: async (): Promise<void> => {
      await load()
      await inTurn(async () => undefined)
      if (queue !== saved) await save()
    },

    /**
     * Keeps commands from being sent while they are being saved, or while the computer or the lawyer is asked about them. If the
     * app ends meanwhile, the next start sends them.
     */
    hold: (commands: Commands) => {
      for (const { envelopeId } of commands) held.add(envelopeId)
      show()
    },

    isHeld,

    release: (commands: Commands) => {
      for (const { envelopeId } of commands) held.delete(envelopeId)
      show()
    }
  }
}
