import { quickChatDatabase } from "./quickChatDatabase"
import { clipQuickTitle, nextTitleTimestamp, QUICK_PLACEHOLDER_TITLE } from "./quickTitles"

const { notify, write } = quickChatDatabase

/** What the user calls a conversation. */
export const renameQuickConversation = async (id: string, title: string): Promise<void> => {
  await write(async (sql) => {
    const row = await sql.get<{ readonly title_updated_at: string }>(
      "SELECT title_updated_at FROM quick_conversations WHERE id = ?",
      id
    )
    await sql.run(
      "UPDATE quick_conversations SET title = ?, title_updated_at = ? WHERE id = ?",
      clipQuickTitle(title),
      nextTitleTimestamp(row?.title_updated_at, Date.now()),
      id
    )
  })
  notify()
}

interface ProposedTitle {
  readonly conversationId: string
  /** The title's time when the proposal began. One that was set since then stays. */
  readonly expected: string
  readonly title: string
  readonly account?: string
}

const propose = async (
  { account, conversationId, expected, title }: ProposedTitle,
  time: string,
  replaced: string | null
): Promise<void> => {
  const { changes } = await write(
    (sql) =>
      sql.run(
        `UPDATE quick_conversations SET title = ?, title_updated_at = ?, last_activity_at = ?
         WHERE id = ? AND title_updated_at = ? AND title = coalesce(?, title)`,
        clipQuickTitle(title),
        time,
        time,
        conversationId,
        expected,
        replaced
      ),
    account
  )
  if (changes > 0) notify()
}

/** For a title that a model thought of. */
export const updateQuickTitleIfUnchanged = (proposed: ProposedTitle): Promise<void> =>
  propose(proposed, nextTitleTimestamp(proposed.expected, Date.now()), null)

/** For a title that is made of the first question: `at` is when that was asked. */
export const setQuickTitleFallbackIfUnchanged = (proposed: ProposedTitle, at: string): Promise<void> =>
  propose(
    proposed,
    Date.parse(at) > Date.parse(proposed.expected)
      ? new Date(at).toISOString()
      : nextTitleTimestamp(proposed.expected, Date.now()),
    QUICK_PLACEHOLDER_TITLE
  )
