import { useNavigation } from "@react-navigation/native"
import { beginQuestion } from "../../quick-chat/home/beginQuestion"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { NoCaseFolder } from "../NoCaseFolder"
import { useThreadCase } from "../threadCase"
import { useFilesBack } from "../useFilesBack"
import { CaseFileView } from "./CaseFileView"

const sizeOf = (written: string | null): number | undefined =>
  written !== null && /^\d+$/.test(written) ? Number(written) : undefined

/** One file of a case, as the route names it. */
export default function ThreadFileScreen() {
  const navigation = useNavigation()
  const given = useRouteText("ThreadFile")
  const threadCase = useThreadCase("ThreadFile")
  const goBack = useFilesBack(threadCase)
  const { environmentId, project } = threadCase
  const fullPath = given("fullPath")
  if (!project?.workspaceRoot || fullPath === null) return <NoCaseFolder onBack={goBack} />
  return (
    <CaseFileView
      key={JSON.stringify([environmentId, project.workspaceRoot, fullPath])}
      project={project}
      cwd={project.workspaceRoot}
      fullPath={fullPath}
      name={given("name") ?? fullPath.split(/[\\/]/).at(-1) ?? fullPath}
      size={sizeOf(given("size"))}
      version={given("version")}
      onBack={goBack}
      onAsk={(title) =>
        beginQuestion(
          navigation,
          { kind: "computer", environmentId, projectId: project.id },
          `关于《${title}》，`
        )
      }
    />
  )
}
