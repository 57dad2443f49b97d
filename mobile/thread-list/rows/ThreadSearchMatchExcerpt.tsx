import { AppText } from "../../theme/text/AppText"
import type { ThreadSearchMatch } from "../list/useThreadSearch"
import { fromFirstFind, readableSnippet, searchExcerpt } from "./searchExcerpt"

/** Where the words stand that were searched for, and who said them. */
export function ThreadSearchMatchExcerpt({
  match,
  query
}: {
  readonly match: ThreadSearchMatch
  readonly query: string
}) {
  const snippet = fromFirstFind(readableSnippet(match.snippet), query)
  return (
    <AppText numberOfLines={1} className="mt-0.5 text-sm text-foreground-muted">
      {match.source === "user" ? "你：" : "助手："}
      {searchExcerpt(snippet, query).map(({ highlighted, start, text }) =>
        highlighted ? (
          <AppText key={start} className="font-orvel-bold text-sm text-foreground">
            {text}
          </AppText>
        ) : (
          text
        )
      )}
    </AppText>
  )
}
