import { useNavigation } from "@react-navigation/native"
import { beginQuestion } from "../../composer/beginQuestion"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { useFilesPlace } from "../filesPlace"
import { NoCaseFolder } from "../NoCaseFolder"
import { CaseFileView } from "./CaseFileView"

const sizeOf = (written: string | null): number | undefined =>
  written !== null && /^\d+$/.test(written) ? Number(written) : undefined

/** One file of a case, as the route names it. */
export default function CaseFileScreen() {
  const navigation = useNavigation()
  const given = useRouteText("CaseFile")
  const { goBack, project } = useFilesPlace()
  const fullPath = given("fullPath")
  if (!project?.workspaceRoot || fullPath === null) return <NoCaseFolder onBack={goBack} />
  const { environmentId, id: projectId, workspaceRoot } = project
  return (
    <CaseFileView
      key={JSON.stringify([environmentId, workspaceRoot, fullPath])}
      project={project}
      cwd={workspaceRoot}
      fullPath={fullPath}
      name={given("name") ?? fullPath.split(/[\\/]/).at(-1) ?? fullPath}
      size={sizeOf(given("size"))}
      version={given("version")}
      onBack={goBack}
      onAsk={(title) =>
        beginQuestion(navigation, { kind: "computer", environmentId, projectId }, `关于《${title}》，`)
      }
    />
  )
}
