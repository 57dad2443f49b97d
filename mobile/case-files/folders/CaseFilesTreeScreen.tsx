import { useFilesPlace } from "../filesPlace"
import { NoCaseFolder } from "../NoCaseFolder"
import { ThreadFileNavigatorPane } from "./ThreadFileNavigatorPane"

/** The folder of a case. */
export default function CaseFilesTreeScreen() {
  const { goBack, openFile, project } = useFilesPlace()
  if (!project?.workspaceRoot) return <NoCaseFolder onBack={goBack} />
  return (
    <ThreadFileNavigatorPane
      environmentId={project.environmentId}
      cwd={project.workspaceRoot}
      projectName={project.title}
      onBack={goBack}
      onSelectFile={openFile}
    />
  )
}
