import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { VeskoraCaseMaterial, VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import { useState } from "react"
import { View } from "react-native"
import { whyNotAllSearched } from "../../../case-files/folders/caseTreeSearch"
import { foldersOfNamesakes } from "../../../case-files/papers/namesakes"
import { useIsPhoneOffline } from "../../../connection/environmentCatalog"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useHandedOver } from "../../../theme/navigation/handedOver"
import { AppText } from "../../../theme/text/AppText"
import { useToday } from "../../../theme/time/useNow"
import { AfterAMoment } from "../../../theme/views/AfterAMoment"
import { FilterRow } from "../../../theme/views/FilterRow"
import { ListNote } from "../../../theme/views/ListNote"
import { SearchRow } from "../../../theme/views/SearchRow"
import { SectionHeading } from "../../../theme/views/SectionHeading"
import { materialSearchAtom } from "../../data/casePlace"
import type { CaseDetail } from "../../data/useCaseDetail"
import { useRestOfMaterials } from "../../data/useRestOfMaterials"
import type { SavedPapers } from "../../data/useSavedPapers"
import { filterCaseMaterials, type MaterialFilter } from "../../rules/caseMaterials"
import { restOfMaterials } from "../../rules/restOfMaterials"
import { ScrollingPage, type ScrollingPageFrame } from "../../ScrollingPage"
import { NothingYet } from "../NothingYet"
import { MaterialRow } from "./MaterialRow"

type Row =
  | { readonly key: string; readonly heading: Heading }
  | { readonly key: string; readonly note: string }
  | { readonly key: string; readonly material: VeskoraCaseMaterial }

interface Heading {
  readonly title: string
  readonly count: number
  readonly note: string
}

const group = (
  title: string,
  note: string,
  materials: ReadonlyArray<VeskoraCaseMaterial>
): ReadonlyArray<Row> =>
  materials.length === 0
    ? []
    : [
        { key: title, heading: { title, count: materials.length, note } },
        ...materials.map((material) => ({ key: `${title} ${material.id}`, material }))
      ]

const UNREADABLE = "手机上存的材料暂时读不出来，重启应用再试"

const readableText = (saved: SavedPapers, beyond: number): string | null => {
  if (saved === null) return null
  if (saved === "unreadable") return UNREADABLE
  const count = saved.size + beyond
  return count === 0 ? "还没有存到手机的材料" : `存在手机上的 ${count} 份照常能看`
}

const NONE: ReadonlySet<string> = new Set()

const emptyText = (
  total: number,
  filter: MaterialFilter,
  query: string,
  saved: SavedPapers,
  whyNotAll: string | null
): string => {
  if (total === 0) return "这个案子还没有材料"
  if (whyNotAll !== null) return `暂时没有找到。${whyNotAll}`
  if (filter === "saved" && saved === "unreadable") return UNREADABLE
  return filter === "saved" && query.trim() === "" ? "还没有存到手机的材料" : "没有找到匹配的材料"
}

const NO_MATERIALS: Pick<VeskoraCaseMaterials, "documents" | "materials"> = { documents: [], materials: [] }

/** The papers of a case, found by name. */
export function CaseMaterialsV10({
  absence,
  caseRef,
  computerLabel,
  focusVersion,
  frame,
  isAway,
  onPressMaterial,
  saved,
  source
}: {
  readonly caseRef: ScopedProjectRef
  readonly frame: ScrollingPageFrame
  readonly source: CaseDetail<VeskoraCaseMaterials>
  readonly isAway: boolean
  readonly computerLabel: string
  /** Why the computer cannot be reached. */
  readonly absence: string
  /** The ids of the papers that the phone has kept. */
  readonly saved: SavedPapers
  /** Every new value moves the focus into the search field, except 0. */
  readonly focusVersion: number
  readonly onPressMaterial: (material: VeskoraCaseMaterial) => void
}) {
  const today = useToday()
  const { initial, remember } = useHandedOver(materialSearchAtom(caseRef))
  const [search, setSearch] = useState(initial)
  const { filter, query } = search
  const find = (next: Partial<typeof search>) => {
    remember({ ...search, ...next })
    setSearch((last) => ({ ...last, ...next }))
  }
  const away = useIsPhoneOffline() ? PHONE_OFFLINE : `${computerLabel} ${absence}`
  const ids = saved === null || saved === "unreadable" ? NONE : saved
  const { data } = source
  const isCutShort = data !== null && (data.truncated || data.leftOut !== undefined)
  const { found, kept, result } = useRestOfMaterials(caseRef, isCutShort, filter === "saved" ? "" : query)
  const all = data ?? NO_MATERIALS
  const total = all.documents.length + all.materials.length
  const shown = filterCaseMaterials(all, filter, query, ids)
  const rest = restOfMaterials({ listed: all, found, kept, filter, query })
  const known = [...all.documents, ...all.materials, ...rest]
  const folders = foldersOfNamesakes(known.flatMap(({ path }) => path ?? []))
  const savedBeyond = restOfMaterials({ listed: all, found: [], kept, filter: "saved", query: "" })
  const beyondIds = new Set(savedBeyond.map(({ id }) => id))
  const whyNotAll = result === null || result === "pending" ? null : whyNotAllSearched(result)
  const listed = [
    ...group("文书", "按版本", shown.documents),
    ...group("材料", "按修改时间", shown.materials),
    ...group("其余材料", "按文件夹", rest)
  ]
  const rows: ReadonlyArray<Row> =
    listed.length === 0 || (result !== "pending" && whyNotAll === null)
      ? listed
      : [...listed, { key: "note", note: whyNotAll ?? "正在电脑上找…" }]
  const filters: ReadonlyArray<readonly [MaterialFilter, label: string, count?: number]> = [
    ["all", "全部"],
    ["documents", "文书", all.documents.length],
    ["materials", "证据材料", all.materials.length],
    ids === saved ? ["saved", "已存手机", ids.size + beyondIds.size] : ["saved", "已存手机"]
  ]
  return (
    <ScrollingPage
      frame={frame}
      top={
        data !== null && (
          <>
            <SearchRow
              label={total > 0 && !isCutShort ? `在 ${total} 份材料里找` : "找材料"}
              value={query}
              onChange={(typed) => find({ query: typed })}
              focusVersion={focusVersion}
            />
            <FilterRow filters={filters} chosen={filter} onChoose={(chosen) => find({ filter: chosen })} />
            {isAway && (
              <View className="flex-row items-center gap-2 px-4 pt-1">
                <SymbolView name="wifi.exclamationmark" size={14} tintColorClassName="accent-icon-muted" />
                <AppText className="min-w-0 shrink text-sm text-foreground-muted">
                  {[away, readableText(saved, beyondIds.size) ?? []].flat().join("：")}
                </AppText>
              </View>
            )}
            {isCutShort && query.trim() === "" && (
              <AppText className="px-4 pt-2 text-sm text-foreground-muted">
                只列了一部分，其余的按名字找
              </AppText>
            )}
          </>
        )
      }
      rows={rows}
      keyOf={({ key }) => key}
      renderRow={(row) =>
        "heading" in row ? (
          <SectionHeading className="px-4 pt-5" {...row.heading} />
        ) : "note" in row ? (
          <ListNote text={row.note} />
        ) : (
          <MaterialRow
            material={row.material}
            folder={folders.get(row.material.path ?? "")}
            isAway={isAway}
            isSaved={ids.has(row.material.id) || beyondIds.has(row.material.id)}
            today={today}
            onPress={onPressMaterial}
          />
        )
      }
      nothing={
        data === null ? (
          <NothingYet what="材料" source={source} online={!isAway} />
        ) : result === "pending" ? (
          <AfterAMoment>
            <ListNote text="正在电脑上找…" />
          </AfterAMoment>
        ) : filter === "saved" && saved === null ? null : (
          <ListNote text={emptyText(total, filter, query, saved, whyNotAll)} />
        )
      }
    />
  )
}
