import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useProjects } from "../../connection/environmentProjects"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { EmptyScreen } from "../../theme/views/EmptyState"
import { isAbsolute } from "../cache/caseFilePlace"
import { caseOfPaper, nameOfPath } from "../papers/caseOfPaper"
import { CaseFileView } from "./CaseFileView"

/** A paper on the phone, whose case may not be known any more. */
export default function KeptPaperScreen() {
  const given = useRouteText("KeptPaper")
  const goBack = useGoBack()
  const environmentId = EnvironmentId.make(given("environmentId") ?? "none")
  const [folder, fullPath] = [given("folder"), given("fullPath")]
  const project = caseOfPaper({ environmentId, folder: folder ?? undefined }, useProjects())
  if (fullPath === null)
    return <EmptyScreen screenTitle="材料" title="材料无法读取" actionLabel="返回" onAction={goBack} />
  return (
    <CaseFileView
      key={JSON.stringify([environmentId, folder, fullPath])}
      environmentId={environmentId}
      project={project}
      cwd={folder ?? (isAbsolute(fullPath) ? fullPath.replace(/[\\/][^\\/]*$/, "") : undefined)}
      fullPath={fullPath}
      name={nameOfPath(fullPath)}
      size={undefined}
      version={null}
      onBack={goBack}
    />
  )
}
