import { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import * as Option from "effect/Option"
import * as Predicate from "effect/Predicate"
import * as Schema from "effect/Schema"
import {
  decodeQueuedThreadMessage,
  encodeQueuedThreadMessage,
  type QueuedThreadMessage
} from "../queue/queuedThreadMessage"
import { ComposerDraft, type ComposerDrafts, isComposerDraftEmpty, isHalfWritten } from "./composerDraft"
import { freshNewTaskDraftKey, isNewTaskDraftKey, parseLegacyNewTaskDraftKey } from "./draftKeys"

/** What an account had in its fields and on its way when another one took the phone. */
export interface SetAsideDrafts {
  readonly drafts: ComposerDrafts
  readonly queuedMessages: ReadonlyArray<QueuedThreadMessage>
}

export interface DraftsDocument {
  /** How often the drafts have been written, this time included. */
  readonly writes: number
  /** Messages that are on their way back: what they say stands in their fields already, and their files are to go. */
  readonly returned: ReadonlyArray<string>
  /** The account that the drafts belong to. Null if none had signed in yet. */
  readonly accountId: string | null
  readonly drafts: ComposerDrafts
  /** The model that was chosen last. New tasks begin with it. */
  readonly stickyModelSelection: ModelSelection | null
  /** The drafts and queued messages of other accounts, by account id. */
  readonly signedOut: Readonly<Record<string, SetAsideDrafts>>
}

export const EMPTY_DRAFTS_DOCUMENT: DraftsDocument = {
  writes: 0,
  returned: [],
  accountId: null,
  drafts: {},
  stickyModelSelection: null,
  signedOut: {}
}

const VERSION = 1

const encodeDrafts = (drafts: ComposerDrafts, isKept: (draft: ComposerDraft) => boolean = () => true) =>
  Object.fromEntries(
    Object.entries(drafts)
      .filter(([, draft]) => isKept(draft))
      .map(([key, draft]) => [key, Schema.encodeSync(ComposerDraft)(draft)])
  )

export const draftsDocumentText = ({
  accountId,
  drafts,
  returned,
  signedOut,
  stickyModelSelection,
  writes
}: DraftsDocument): string =>
  JSON.stringify({
    schemaVersion: VERSION,
    writes,
    ...(returned.length > 0 && { returned }),
    drafts: encodeDrafts(drafts, (draft) => !isComposerDraftEmpty(draft)),
    ...(stickyModelSelection && { stickyModelSelection }),
    ...(accountId && { cloudAccountId: accountId }),
    ...(Object.keys(signedOut).length > 0 && {
      signedOutDrafts: Object.fromEntries(
        Object.entries(signedOut).map(([account, { drafts: own, queuedMessages }]) => [
          account,
          { drafts: encodeDrafts(own), queuedMessages: queuedMessages.map(encodeQueuedThreadMessage) }
        ])
      )
    })
  })

interface ReadDraftsDocument extends DraftsDocument {
  /** True if part of the text could not be read. */
  readonly isDamaged: boolean
}

const entriesOf = (value: unknown): ReadonlyArray<readonly [string, unknown]> =>
  Predicate.isObjectKeyword(value) ? Object.entries(value) : []

const member = (value: unknown, key: string): unknown =>
  Predicate.hasProperty(value, key) ? value[key] : undefined

/**
 * Earlier versions had one field for several questions. If a screen began a question while the field had another one, the older
 * question was kept in `replaced`. `by` is the text that the new one began with.
 */
const StoredDraft = Schema.Struct({
  ...ComposerDraft.fields,
  replaced: Schema.optionalKey(
    Schema.Struct({
      ...ComposerDraft.fields,
      attachments: Schema.optionalKey(ComposerDraft.fields.attachments),
      by: Schema.String
    })
  )
})

/**
 * Splits questions that shared a field into separate drafts. The later question keeps the key, because the queue may name it: if
 * the app ended while that question was being sent, its draft is then recognized as sent.
 */
const apart = (
  key: string,
  { replaced, ...asked }: typeof StoredDraft.Type,
  now: number
): ReadonlyArray<readonly [string, ComposerDraft]> => {
  if (replaced === undefined) return [[key, asked]]
  const { by: begunWith, attachments = [], ...before } = replaced
  const isKept = isHalfWritten({ ...asked, begunWith })
  return [
    [freshNewTaskDraftKey(now, Math.random()), { ...before, attachments }],
    ...(isKept ? [[key, asked] as const] : [])
  ]
}

/** A task that was named after its case gets a name of its own. */
const migrated = (key: string, draft: ComposerDraft, now: number): readonly [string, ComposerDraft] => {
  const project = draft.project === undefined ? parseLegacyNewTaskDraftKey(key) : null
  return project === null
    ? [key, draft]
    : [
        freshNewTaskDraftKey(now, Math.random()),
        { ...draft, project: { ...project, createdAt: new Date(now).toISOString() } }
      ]
}

/** A new task whose only content is a model was never begun. */
const withoutMereModel = (key: string, draft: ComposerDraft): ComposerDraft => {
  const { modelSelection: _, ...rest } = draft
  return isNewTaskDraftKey(key) && isComposerDraftEmpty(rest) ? rest : draft
}

/** Reads what can be read: one bad draft costs none of the others. */
export const decodePersistedComposerState = (text: string, now: number): ReadDraftsDocument => {
  let isDamaged = false
  const damaged = () => {
    isDamaged = true
    return []
  }
  const draftsIn = (value: unknown) =>
    entriesOf(value).flatMap(([key, each]) => {
      const draft = Schema.decodeUnknownOption(StoredDraft)(each)
      return Option.isSome(draft)
        ? apart(key, draft.value, now).map(([of, question]) => migrated(of, question, now))
        : damaged()
    })
  const messagesIn = (value: unknown) =>
    (Array.isArray(value) ? value : []).flatMap((each) => {
      try {
        return [decodeQueuedThreadMessage(each)]
      } catch {
        return damaged()
      }
    })

  let document: unknown
  try {
    document = JSON.parse(text)
  } catch {
    return { ...EMPTY_DRAFTS_DOCUMENT, isDamaged: true }
  }
  if (member(document, "schemaVersion") !== VERSION) damaged()
  const sticky = member(document, "stickyModelSelection")
  const accountId = member(document, "cloudAccountId")
  const writes = member(document, "writes")
  const returned = member(document, "returned")
  const drafts = draftsIn(member(document, "drafts"))
    .map(([key, draft]) => [key, withoutMereModel(key, draft)] as const)
    .filter(([, draft]) => !isComposerDraftEmpty(draft))
  const signedOut = entriesOf(member(document, "signedOutDrafts")).map(
    ([account, each]) =>
      [
        account,
        {
          drafts: Object.fromEntries(draftsIn(member(each, "drafts"))),
          queuedMessages: messagesIn(member(each, "queuedMessages"))
        }
      ] as const
  )
  return {
    writes: typeof writes === "number" ? writes : 0,
    returned: Array.isArray(returned) ? returned : [],
    accountId: typeof accountId === "string" && accountId !== "" ? accountId : null,
    drafts: Object.fromEntries(drafts),
    stickyModelSelection: Option.getOrNull(Schema.decodeUnknownOption(ModelSelection)(sticky)),
    signedOut: Object.fromEntries(signedOut),
    isDamaged
  }
}
