import type { ThreadSearch } from "./useThreadSearch"

/** What a list says where a search has found nothing. `isComplete`: every computer could be asked. */
export const whyNoneFound = (
  { hasFailed, isSearching }: Pick<ThreadSearch, "hasFailed" | "isSearching">,
  isComplete: boolean
): string => {
  if (isSearching) return "正在搜索…"
  return isComplete && !hasFailed
    ? "没有符合搜索的会话"
    : "暂时没有找到。没能搜索的电脑上可能有，连上后再找。"
}
