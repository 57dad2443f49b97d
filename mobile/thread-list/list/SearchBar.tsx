import { SearchField } from "../../theme/views/SearchField"

/** Finds conversations among those of a list. */
export function SearchBar(search: { readonly value: string; readonly onChange: (value: string) => void }) {
  return <SearchField {...search} label="搜索会话" placeholder="搜索" clearLabel="清除搜索" />
}
