import type { VeskoraMessageArtifact } from "@quarnix/contracts/orchestration/messageMeta"
import { use } from "react"
import { MarkdownFilesContext } from "../../../markdown/media/markdownFiles"
import { namedFile, OpenFileContext } from "../../../markdown/media/opening/openedFile"
import { useNow } from "../../../theme/time/useNow"
import { FileCard } from "../attachments/FileCard"
import { artifactFileName, artifactMetaLabel } from "./artifacts"

/** Files that the agent has made for this answer. */
export function AssistantArtifactCards({
  artifacts
}: {
  readonly artifacts: ReadonlyArray<VeskoraMessageArtifact>
}) {
  const files = use(MarkdownFilesContext)
  const openFile = use(OpenFileContext)
  const now = useNow()
  return artifacts.map((artifact) => {
    const name = artifactFileName(artifact)
    const file = files && namedFile(artifact.path, name, files)
    return (
      <FileCard
        key={artifact.id}
        name={name}
        title={artifact.title.trim() || name}
        details={artifactMetaLabel(artifact, now)}
        onPress={file && openFile ? () => openFile(file) : undefined}
      />
    )
  })
}
