import { useRouteText } from "../../theme/navigation/useRouteText"
import { useFilesPlace } from "../filesPlace"
import { NoCaseFolder } from "../NoCaseFolder"
import { nameOfPath } from "../papers/caseOfPaper"
import { CaseFileView } from "./CaseFileView"

const sizeOf = (written: string | null): number | undefined =>
  written !== null && /^\d+$/.test(written) ? Number(written) : undefined

/** One file of a case, as the route names it. */
export default function CaseFileScreen() {
  const given = useRouteText("CaseFile")
  const { goBack, project } = useFilesPlace()
  const fullPath = given("fullPath")
  if (!project?.workspaceRoot || fullPath === null) return <NoCaseFolder onBack={goBack} />
  const { environmentId, workspaceRoot } = project
  return (
    <CaseFileView
      key={JSON.stringify([environmentId, workspaceRoot, fullPath])}
      environmentId={environmentId}
      project={project}
      cwd={workspaceRoot}
      fullPath={fullPath}
      name={given("name") ?? nameOfPath(fullPath)}
      size={sizeOf(given("size"))}
      version={given("version")}
      onBack={goBack}
    />
  )
}
