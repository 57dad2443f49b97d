import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { type ReactNode, useState } from "react"
import { Image } from "react-native"
import { isProjectFaviconFallbackUrl, projectFaviconUrlAtom } from "../connection/assets/assetUrlFavicons"

interface CaseIconProps {
  readonly project: ScopedProject
  readonly size: number
  /** Drawn for a case without an icon. */
  readonly children: ReactNode
}

/** The icon that a case has in its folder. */
export function CaseIcon({ children, project, size }: CaseIconProps) {
  const { environmentId, faviconPath, workspaceRoot } = project
  const url = useAtomValue(
    projectFaviconUrlAtom({ environmentId, cwd: workspaceRoot, faviconPath: faviconPath ?? null })
  )
  const [failedUrl, setFailedUrl] = useState<string | null>(null)
  return url === null || url === failedUrl || isProjectFaviconFallbackUrl(url) ? (
    children
  ) : (
    <Image
      accessible={false}
      source={{ uri: url }}
      // The icon may be as large as a poster. Drawn in full, in each list of cases, it would end the app at each start.
      resizeMethod="resize"
      onError={() => setFailedUrl(url)}
      style={{ width: size, height: size, borderRadius: size / 5 }}
    />
  )
}
