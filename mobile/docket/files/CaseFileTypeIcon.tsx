import { SvgPicture } from "../../theme/icons/SvgPicture"
import { caseFileIconForName, type CaseFileIconKind } from "./caseFileTypes"
import { fileTypePicture } from "./fileTypePictures"

interface CaseFileTypeIconProps {
  readonly name: string
  /** Overrides the kind that follows from the name. */
  readonly kind?: CaseFileIconKind | undefined
  readonly size?: number
}

/** The icon for a kind of file. The file's name stands beside it, so screen readers pass over the icon. */
export function CaseFileTypeIcon({
  name,
  kind = caseFileIconForName(name),
  size = 28
}: CaseFileTypeIconProps) {
  return <SvgPicture svg={fileTypePicture(kind)} size={Math.round(size * 1.16)} accessibilityLabel="" />
}
