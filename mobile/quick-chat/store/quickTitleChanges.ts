import { quickChatDatabase } from "./quickChatDatabase"
import { clipQuickTitle, nextTitleTimestamp, QUICK_PLACEHOLDER_TITLE } from "./quickTitles"

const { notify, write } = quickChatDatabase

/** Sets the title that the user has typed. */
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
  /** `titleUpdatedAt` when the proposal began. If the title has changed since, it is kept. */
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

/** Sets a title that a model has proposed, unless the title has changed since. */
export const updateQuickTitleIfUnchanged = (proposed: ProposedTitle): Promise<void> =>
  propose(proposed, nextTitleTimestamp(proposed.expected, Date.now()), null)

/** Sets a title made from the first question, unless the title has changed since. `at` is when the question was asked. */
export const setQuickTitleFallbackIfUnchanged = (proposed: ProposedTitle, at: string): Promise<void> =>
  propose(
    proposed,
    Date.parse(at) > Date.parse(proposed.expected)
      ? new Date(at).toISOString()
      : nextTitleTimestamp(proposed.expected, Date.now()),
    QUICK_PLACEHOLDER_TITLE
  )
