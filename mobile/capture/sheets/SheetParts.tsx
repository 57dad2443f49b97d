import { useCaseTitleNow } from "../../connection/environmentProjects"
import { KindBadge } from "../../docket/KindBadge"
import { AppText } from "../../theme/text/AppText"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { SpokenAlert } from "../../theme/views/SpokenAlert"
import type { ChosenCase } from "./captureForms"

// Parts that both forms use: the one for an event and the one for a to-do.

export function SheetError({ message }: { readonly message: string | null }) {
  return message === null ? null : (
    <AppText accessibilityRole="alert" className="px-2 text-sm text-danger-foreground">
      {message}
      <SpokenAlert text={message} />
    </AppText>
  )
}

/**
 * What is pasted into a full field loses its end, and the last words of a court's message say by when to answer. A field counts as
 * full before its last place: a rare character takes two, and is left out with all that follows.
 */
export function FullNote({ most, text }: { readonly most: number; readonly text: string }) {
  return <SheetError message={text.length < most - 1 ? null : `最多写 ${most} 字，再多的放不进来。`} />
}

export function CaseRow({
  chosen,
  label,
  none,
  onPress
}: {
  readonly chosen: ChosenCase | null
  readonly label: string
  /** The text that is shown while no case is chosen. */
  readonly none: string
  readonly onPress: () => void
}) {
  const title = useCaseTitleNow(chosen)
  return (
    <LinkRow
      label={label}
      mark={chosen?.badge && <KindBadge label={chosen.badge} />}
      value={title}
      // Cases of one client often differ only at the end of their names.
      valueLines={3}
      placeholder={none}
      spoken={title && `${label} ${title}，换一个`}
      onPress={onPress}
    />
  )
}
