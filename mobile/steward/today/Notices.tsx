import { StewardInfoGroupCard } from "../cards/small/StewardInfoGroupCard"
import { useNotices } from "../chat/useNotices"
import { useSaid } from "../data/stewardCells"
import type { StewardPageProps } from "../pages/StewardPage"
import { isNotice } from "../rules/noticeGroup"

/** What the steward has found, and what it warns of. */
export function Notices({ desk, now }: StewardPageProps & { readonly now: number }) {
  const cards = (useSaid(desk.environmentId, "infoCards") ?? []).filter(isNotice)
  return <StewardInfoGroupCard fullWidth items={useNotices(desk, cards, now, desk.openCase)} />
}
