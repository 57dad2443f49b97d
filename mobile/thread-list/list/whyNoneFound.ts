import type { ThreadSearch } from "./useThreadSearch"

type Search = Pick<ThreadSearch, "hasFailed" | "isCutShort" | "isOnlyByTitle" | "isSearching">

const CUT_SHORT = "提到它的会话很多，可能没有找全。把词写得更具体些再找。"

/** What a list says where a search has found nothing. `isComplete`: every computer could be asked. */
export const whyNoneFound = (search: Search, isComplete: boolean): string => {
  if (search.isSearching) return "正在搜索会话消息…"
  if (search.isOnlyByTitle) return "标题里没有找到。要找会话内容，请输入 2 到 200 个字。"
  if (!isComplete || search.hasFailed) return "暂时没有找到。没能搜索的电脑上可能有，连上后再找。"
  return search.isCutShort ? CUT_SHORT : "没有符合搜索的会话"
}

/** What stands below the conversations that were found. Null where there can be no others. */
export const whyNotAllFound = (search: Search, isComplete: boolean): string | null => {
  if (search.isSearching) return "正在搜索会话消息…"
  if (search.isOnlyByTitle) return null
  if (!isComplete || search.hasFailed) return "没能搜索的电脑上可能还有，连上后再找。"
  return search.isCutShort ? CUT_SHORT : null
}
