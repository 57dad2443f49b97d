import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { loadOnce } from "@quarnix/shared/loadOnce"
import { logFailure } from "@quarnix/shared/logFailure"
import * as Atom from "effect/reactivity/Atom"
import type * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { savingSoon } from "../../persistence/savingSoon"
import type { Files } from "../../platform/storage/files/files"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import type { ComposerDrafts } from "./composerDraft"
import { mergeComposerDraftContent, textOutOfPlace, withDraftBack } from "./draftChanges"
import { withoutDoubles } from "./draftsAndQueue"
import {
  type DraftsDocument,
  draftsDocumentText,
  EMPTY_DRAFTS_DOCUMENT,
  decodePersistedComposerState,
  type SetAsideDrafts
} from "./draftsDocument"
import { handOverDrafts, type StoredQueue } from "./signedOutDrafts"

const FOLDER = "document/composer-drafts"
const FILE = `${FOLDER}/drafts.json` as const
const ASIDE = "drafts-unreadable-"
const asideName = (now: number) => `${FOLDER}/${ASIDE}${now}.json` as const

interface ComposerDraftsStoreOptions {
  readonly registry: AtomRegistry.AtomRegistry
  readonly files: Files
  /** The account that is signed in, or null. The app restarts before another one takes its place. */
  readonly accountId: () => string | null
  readonly queue: StoredQueue & {
    /** What was queued when the app started. */
    readonly stored: () => Promise<ReadonlyArray<QueuedThreadMessage>>
    /**
     * Resolves once all messages that were queued before are on the disk. Only then may the drafts that they came from be emptied
     * there.
     */
    readonly saved: () => Promise<unknown>
  }
  /** Called if part of the stored drafts could not be read. The old text is kept in another file beside them. */
  readonly onDamaged: () => void
  /** Called if the drafts could not be saved. Saving is tried again, and this is not called again before it has succeeded. */
  readonly onUnsaved: (error: unknown) => void
}

/**
 * Keeps what is typed and chosen in cells, and on the disk a moment later. Nothing is written before all has been read,
 * and what was typed meanwhile stands before what is read.
 */
export const createComposerDraftsStore = ({
  accountId,
  files,
  onDamaged,
  onUnsaved,
  queue,
  registry
}: ComposerDraftsStoreOptions) => {
  const cell = <A>(name: string, initial: A) =>
    Atom.make<A>(initial).pipe(Atom.keepAlive, Atom.withLabel(`mobile:${name}`))
  const draftsAtom = cell<ComposerDrafts>("composer-drafts", {})
  const stickyModelSelectionAtom = cell<ModelSelection | null>("sticky-composer-model-selection", null)
  /** Whether what was half-written when the app ended is there again, as far as it can be read. */
  const isReadAtom = cell("composer-drafts-read", false)
  const signedOutAtom = cell<Readonly<Record<string, SetAsideDrafts>>>("signed-out-drafts", {})

  let owner: string | null = null
  let writes = 0
  /** For each message that is on its way back, the key of the field that has its content already. */
  const returned = new Map<string, string>()
  /** For each field that was emptied, the key of the field that has its content now. Kept until that is saved. */
  const moved = new Map<string, string>()
  let isDamageKept = false

  const writeDocument = (document: DraftsDocument) => files.write(FILE, draftsDocumentText(document))

  const load = async () => {
    const text = await files.readText(FILE)
    const read =
      text === null
        ? { ...EMPTY_DRAFTS_DOCUMENT, isDamaged: false }
        : decodePersistedComposerState(text, Date.now())
    if (text !== null && read.isDamaged && !isDamageKept) {
      await files.write(asideName(Date.now()), text)
      isDamageKept = true
      onDamaged()
    }
    const { document: found, queued, returned: gone } = withoutDoubles(read, await queue.stored())
    for (const message of gone) await queue.remove(message)
    writes = Math.max(writes, found.writes)
    const user = accountId()
    const document = user === null ? found : await handOverDrafts(found, user, queued, queue, writeDocument)
    owner = document.accountId
    registry.update(signedOutAtom, (own) => ({ ...document.signedOut, ...own }))
    registry.update(draftsAtom, (own) =>
      Object.entries(document.drafts).reduce((all, [key, draft]) => withDraftBack(all, key, draft), own)
    )
    registry.update(stickyModelSelectionAtom, (own) => own ?? document.stickyModelSelection)
    // Saved even if nothing is typed, because the queue that explains the state on the disk may be empty at the next start.
    if (read.isDamaged || owner !== read.accountId || found.drafts !== read.drafts || gone.length > 0)
      saving.soon()
  }

  /** Rejects when the disk cannot be read. The next call tries again. */
  const ensureLoaded = loadOnce(async () => {
    try {
      await load()
    } catch (error) {
      logFailure("[composer-drafts] failed to hydrate drafts", error)
      throw error
    } finally {
      registry.set(isReadAtom, true)
    }
  })

  const writeLatest = async () => {
    await ensureLoaded()
    // Read now and not when this was asked for: the last write always has the latest.
    const moves = [...moved]
    const document = {
      writes: ++writes,
      returned: [...returned.keys()],
      accountId: owner,
      drafts: registry.get(draftsAtom),
      stickyModelSelection: registry.get(stickyModelSelectionAtom),
      signedOut: registry.get(signedOutAtom)
    }
    // A field that has been emptied by sending is still full on the disk until the message is there.
    await queue.saved()
    await writeDocument(document)
    for (const [from, to] of moves) if (moved.get(from) === to) moved.delete(from)
  }

  const change = (transform: (drafts: ComposerDrafts) => ComposerDrafts): void => {
    const before = registry.get(draftsAtom)
    const after = transform(before)
    if (after === before) return
    registry.set(draftsAtom, after)
    saving.soon()
  }

  const movedInto = (key: string): ReadonlyArray<string> =>
    [...moved].filter(([, to]) => to === key).flatMap(([from]) => [from, ...movedInto(from)])

  const saving = savingSoon(writeLatest, (error) => {
    logFailure("[composer-drafts] failed to persist drafts", error)
    onUnsaved(error)
    return true
  })

  return {
    draftsAtom,
    isReadAtom,
    stickyModelSelectionAtom,
    signedOutAtom,
    ensureLoaded,

    /** Resolves once every change made before is on the disk. */
    flush: async (): Promise<void> => {
      await ensureLoaded()
      await saving.flush()
    },

    /** The contents of the files that were set aside because part of them could not be read. */
    unreadableTexts: async (): Promise<ReadonlyArray<string>> => {
      const aside = (await files.list(FOLDER)).filter(({ name }) => name.startsWith(ASIDE))
      return Promise.all(aside.map(async ({ name }) => (await files.readText(`${FOLDER}/${name}`)) ?? ""))
    },

    /** What a message notes of the field that it is made from. With that, the next start finds what stands in both on the disk. */
    sentFrom: (draftKey: string) => {
      const contained = [...returned].filter(([, key]) => key === draftKey).map(([id]) => id)
      const emptied = movedInto(draftKey)
      return {
        draftKey,
        writes,
        ...(contained.length > 0 && { contained }),
        ...(emptied.length > 0 && { emptied })
      }
    },

    /**
     * Moves the content of a field that no longer exists to the end of another one. `text` is how its text reads there.
     */
    move: (from: string, to: string, text?: string): void =>
      change((drafts) => {
        const { [from]: draft, ...others } = drafts
        if (draft === undefined) return drafts
        moved.set(from, to)
        return mergeComposerDraftContent(others, to, {
          text: text ?? textOutOfPlace(draft),
          attachments: draft.attachments,
          reading: draft.reading
        })
      }),

    /**
     * To be called before a queued message is put back into a field. If the app ends before the returned function is
     * called, the next start deletes the queued message, which is in its field already.
     */
    beginReturn: (messageId: string, draftKey: string): (() => void) => {
      returned.set(messageId, draftKey)
      return () => {
        returned.delete(messageId)
        saving.soon()
      }
    },

    /** Changes the drafts. If `transform` returns the same map, nothing has changed. */
    change,

    /** Resolves once the change is on the disk. If it rejects, the change still holds here. */
    changeNow: async (transform: (drafts: ComposerDrafts) => ComposerDrafts): Promise<void> => {
      await ensureLoaded()
      registry.update(draftsAtom, transform)
      await saving.now()
    }
  }
}
