import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import * as Predicate from "effect/Predicate"

export interface ConversationRow {
  readonly id: string
  readonly title: string
  readonly title_updated_at: string
  readonly created_at: string
  readonly created_by_device_id: string
  readonly created_by_role: string
  readonly created_by_label: string | null
}

export interface TransferRow {
  readonly transfer_project_id: string | null
  readonly transfer_project_title: string | null
  readonly transfer_owner: string | null
  readonly transferred_at: string | null
}

/** The case that a conversation was moved into. There it goes on as a thread of the same id. */
export interface QuickConversationTransfer {
  readonly projectId: string
  readonly projectTitle: string
  /** The mailbox of the computer that has the case. */
  readonly ownerMailboxId: string
  readonly transferredAt: string
}

export const metaFromRow = (row: ConversationRow): QuickConversationMeta => ({
  id: row.id,
  title: row.title,
  titleUpdatedAt: row.title_updated_at,
  createdAt: row.created_at,
  createdBy: {
    role: row.created_by_role === "desktop" ? "desktop" : "phone",
    deviceId: row.created_by_device_id,
    ...(row.created_by_label && { label: row.created_by_label })
  }
})

export const transferFromRow = (row: TransferRow): QuickConversationTransfer | null =>
  row.transfer_project_id && row.transfer_owner
    ? {
        projectId: row.transfer_project_id,
        projectTitle: row.transfer_project_title ?? "",
        ownerMailboxId: row.transfer_owner,
        transferredAt: row.transferred_at ?? ""
      }
    : null

/** Null if the row holds something else than a turn, written by another program. */
export const parseTurn = (payload: string): QuickTurn | null => {
  try {
    const turn: unknown = JSON.parse(payload)
    const isTurn =
      Predicate.isObject(turn) && typeof turn["id"] === "string" && typeof turn["conversationId"] === "string"
    return isTurn ? (turn as unknown as QuickTurn) : null
  } catch {
    return null
  }
}
