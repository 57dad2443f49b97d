import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { useState } from "react"
import { Image } from "react-native"
import { isProjectFaviconFallbackUrl, projectFaviconUrlAtom } from "../../connection/assets/assetUrlFavicons"
import { SymbolView } from "../../theme/icons/SymbolView"

/** The icon that a case has in its folder, and a folder for those without one. */
export function ProjectFavicon({
  project,
  size
}: {
  readonly project: ScopedProject
  readonly size: number
}) {
  const { environmentId, faviconPath, workspaceRoot } = project
  const url = useAtomValue(
    projectFaviconUrlAtom({ environmentId, cwd: workspaceRoot, faviconPath: faviconPath ?? null })
  )
  const [failedUrl, setFailedUrl] = useState<string | null>(null)
  return url === null || url === failedUrl || isProjectFaviconFallbackUrl(url) ? (
    <SymbolView name="folder" size={size} tintColorClassName="accent-icon" />
  ) : (
    <Image
      accessible={false}
      source={{ uri: url }}
      onError={() => setFailedUrl(url)}
      style={{ width: size, height: size, borderRadius: size / 5 }}
    />
  )
}
