import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { View } from "react-native"
import { useKnown } from "../connection/cachedQuery"
import { useTabEnvironments } from "../connection/computers/tabEnvironments"
import { AppText } from "../theme/text/AppText"
import { EmptyState } from "../theme/views/EmptyState"
import { SettingsSection } from "../theme/views/SettingsSection"
import { caseListAtom } from "./caseListAtom"
import { caseMetaLine } from "./caseMetaLine"

function CaseRow({ entry }: { readonly entry: VeskoraCaseListEntry }) {
  return (
    <View className="min-h-14 justify-center gap-0.5 px-4 py-3">
      <AppText className="text-base">{entry.title}</AppText>
      <AppText className="text-sm text-foreground-muted">{caseMetaLine(entry)}</AppText>
    </View>
  )
}

/** The cases of all computers, also of those that are away. */
export function CaseList({ isLookedAt }: { readonly isLookedAt: boolean }) {
  const { environments, hiddenEnvironmentIds } = useTabEnvironments()
  const computers = environments.filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
  const known = useKnown(
    computers.map(({ environmentId }) => caseListAtom({ environmentId, input: {} })),
    isLookedAt
  )
  const lists = computers.flatMap(({ environmentId, label }, position) => {
    const { cases = [] } = known[position]?.answer ?? {}
    return cases.length === 0 ? [] : [{ environmentId, label, cases }]
  })
  return (
    <>
      {lists.map(({ cases, environmentId, label }) => (
        <SettingsSection key={environmentId} title={label} card>
          {cases.map((entry) => (
            <CaseRow key={entry.projectId} entry={entry} />
          ))}
        </SettingsSection>
      ))}
      {lists.length === 0 && (
        <EmptyState
          variant="plain"
          title="还没有案件"
          detail={
            computers.length === 0 ? "连上电脑后，你的在办案件会出现在这里" : "电脑上登记的案件会出现在这里"
          }
        />
      )}
    </>
  )
}
