import { SvgPicture } from "../../theme/icons/SvgPicture"
import { caseFileIconForName, type CaseFileIconKind } from "./caseFileTypes"
import { fileTypePicture } from "./fileTypePictures"

interface CaseFileTypeIconProps {
  readonly name: string
  /** In place of what the name says. */
  readonly kind?: CaseFileIconKind | undefined
  readonly size?: number
}

/** Says at a glance what a file is. Its name stands beside it, so nobody needs to be read the picture. */
export function CaseFileTypeIcon({
  name,
  kind = caseFileIconForName(name),
  size = 28
}: CaseFileTypeIconProps) {
  return <SvgPicture svg={fileTypePicture(kind)} size={Math.round(size * 1.16)} accessibilityLabel="" />
}
