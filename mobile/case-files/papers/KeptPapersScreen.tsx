import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { compareText } from "@quarnix/shared/compareText"
import { useNavigation } from "@react-navigation/native"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { View } from "react-native"
import { type NamedProject, namesInParts, ownTitle, withPlace } from "../../connection/caseNames"
import { type TabEnvironment, useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProjects } from "../../connection/environmentProjects"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { momentLabel } from "../../theme/time/momentLabel"
import { useNow } from "../../theme/time/useNow"
import { EmptyScreen, WaitingScreen } from "../../theme/views/EmptyState"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { Row } from "../folders/FileRow"
import { caseOfPaper, caseTitleOf, nameOfPath } from "./caseOfPaper"
import { keptPapersAtom } from "./keptPapersAtom"
import { foldersOfNamesakes } from "./namesakes"
import { type KeptPaper, readableForm } from "./paper"

const TITLE = "存到手机的材料"

type ListRow =
  | { readonly key: string; readonly title: string; readonly count: number; readonly note: string | null }
  | { readonly key: string; readonly paper: KeptPaper; readonly folder: string | undefined }

const savedAt = (paper: KeptPaper) => readableForm(paper)?.savedAt ?? ""

/** Papers below the names of their cases, the latest first. Cases of one name have separate headings, each with its place. */
const rowsOf = (
  papers: ReadonlyArray<KeptPaper>,
  projects: ReadonlyArray<NamedProject>,
  computers: ReadonlyArray<TabEnvironment>
): ReadonlyArray<ListRow> => {
  const labels = new Map(computers.map(({ environmentId, label }) => [environmentId, label]))
  const placed = (environmentId: EnvironmentId, folder: string, title: string) => ({
    key: JSON.stringify([environmentId, folder]),
    environmentId,
    environmentLabel: labels.get(environmentId) ?? "电脑",
    folder,
    title
  })
  const latestFirst = papers.toSorted((a, b) => compareText(savedAt(b), savedAt(a)))
  const titled = latestFirst.map((paper) => {
    const project = caseOfPaper(paper, projects)
    const deleted = project === null ? paper.deletedCase : undefined
    const folder = (project ?? deleted)?.workspaceRoot ?? paper.folder ?? ""
    const of = placed(paper.environmentId, folder, caseTitleOf(paper, projects))
    return { paper, of, note: deleted === undefined ? null : "案件已从电脑删除" }
  })
  const cases = new Map(
    [
      ...projects.map((project) => placed(project.environmentId, project.workspaceRoot, ownTitle(project))),
      ...titled.map(({ of }) => of)
    ].map((each) => [each.key, each])
  )
  const names = namesInParts([...cases.values()])
  return [...Map.groupBy(titled, ({ of }) => of.key)].flatMap(([key, ofCase]) => {
    const own = cases.get(key)!
    const folders = foldersOfNamesakes(ofCase.map(({ paper }) => paper.path))
    return [
      {
        key,
        title: withPlace(names.get(own)?.place, own.title),
        count: ofCase.length,
        note: ofCase[0]!.note
      },
      ...ofCase.map(({ paper }) => ({
        key: JSON.stringify([paper.environmentId, paper.folder, paper.path]),
        paper,
        folder: folders.get(paper.path)
      }))
    ]
  })
}

interface PaperRowProps {
  readonly paper: KeptPaper
  /** The folder that tells the paper from others of the same name. */
  readonly folder: string | undefined
  readonly now: number
}

function PaperRow({ folder: within, now, paper }: PaperRowProps) {
  const navigation = useNavigation()
  const { environmentId, folder, isChosen, path } = paper
  const name = nameOfPath(path)
  const moment = momentLabel(savedAt(paper), now) ?? "以前"
  return (
    <Row
      isFolder={false}
      name={name}
      detail={[within, `${moment} ${isChosen ? "保存" : "看过"}`].filter(Boolean).join(" · ")}
      label={[name, within].filter(Boolean).join("，")}
      symbol="chevron.right"
      onPress={() => navigation.navigate("KeptPaper", { environmentId, folder, fullPath: path })}
    />
  )
}

/** Leads to each paper on the phone, also where nothing else is left of its case. */
export default function KeptPapersScreen() {
  const goBack = useGoBack()
  const { bottom } = useSafeAreaInsets()
  const found = useAtomValue(keptPapersAtom)
  const projects = useProjects()
  const { environments } = useTabEnvironments()
  const now = useNow()
  const papers = Option.getOrNull(AsyncResult.value(found))
  const place = { screenTitle: TITLE, onBack: goBack }
  if (papers === null) {
    return AsyncResult.isFailure(found) ? (
      <EmptyScreen {...place} title="本地缓存暂时不可用" detail="请重启应用后重试。" />
    ) : (
      <WaitingScreen {...place} />
    )
  }
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={TITLE} onBack={goBack} />
      <View className={`min-h-0 flex-1 ${READING_WIDTH}`}>
        <LongList
          data={rowsOf(papers, projects, environments)}
          keyExtractor={({ key }) => key}
          estimatedItemSize={64}
          contentContainerStyle={{ paddingBottom: bottom + 16 }}
          renderItem={({ item }: { readonly item: ListRow }) =>
            "paper" in item ? (
              <PaperRow paper={item.paper} folder={item.folder} now={now} />
            ) : (
              <SectionHeading className="px-4 pt-5" title={item.title} count={item.count} note={item.note} />
            )
          }
          ListEmptyComponent={<ListNote text="还没有存到手机的材料" />}
        />
      </View>
    </View>
  )
}
