import { useNavigation } from "@react-navigation/native"
import { NoCaseFolder } from "../NoCaseFolder"
import { useThreadCase } from "../threadCase"
import { useFilesBack } from "../useFilesBack"
import { ThreadFileNavigatorPane } from "./ThreadFileNavigatorPane"

/** The folder of the case that a conversation belongs to. */
export default function ThreadFilesTreeScreen() {
  const navigation = useNavigation()
  const threadCase = useThreadCase("ThreadFiles")
  const goBack = useFilesBack(threadCase)
  const { environmentId, project, threadId } = threadCase
  if (!project?.workspaceRoot) return <NoCaseFolder onBack={goBack} />
  return (
    <ThreadFileNavigatorPane
      environmentId={environmentId}
      cwd={project.workspaceRoot}
      projectName={project.title}
      onBack={goBack}
      onSelectFile={({ fullPath, name, size }) =>
        navigation.navigate("ThreadFile", {
          environmentId,
          threadId,
          fullPath,
          name,
          ...(size !== undefined && { size: String(size) })
        })
      }
    />
  )
}
