import { useIsFocused, useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { READING_WIDTH } from "../theme/views/Screen"
import { SearchRow } from "../theme/views/SearchRow"
import { beginInCase } from "./data/casePlace"
import { CaseListContent } from "./list/CaseListContent"
import { useCaseList } from "./list/useCaseList"
import { useCaseSearch } from "./list/useCaseSearch"

/** The cases as a page of their own. */
export default function CasesRouteScreen() {
  const navigation = useNavigation()
  const search = useCaseSearch()
  const list = useCaseList(search, useIsFocused())
  const { bottom } = useSafeAreaInsets()
  return (
    <View className="flex-1 bg-screen">
      <View className={`flex-1 ${READING_WIDTH}`}>
        <CaseListContent
          list={list}
          search={search}
          paddingBottom={Math.max(bottom, 18) + 18}
          header={
            <SearchRow label="搜索案件、当事人、排期事项" value={search.query} onChange={search.setQuery} />
          }
          onSelect={(entry) => {
            const { environmentId, projectId } = entry
            beginInCase(entry)
            navigation.navigate("CaseThreads", { environmentId, projectId })
          }}
        />
      </View>
    </View>
  )
}
