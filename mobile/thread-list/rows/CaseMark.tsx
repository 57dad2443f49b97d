import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { CaseIcon } from "../../docket/CaseIcon"
import { SymbolView } from "../../theme/icons/SymbolView"

const SIZE = 15

/** The icon of a case, as small as the name beside it. */
export const CaseMark = ({ project }: { readonly project: ScopedProject }) => (
  <CaseIcon project={project} size={SIZE}>
    <SymbolView name="folder" size={SIZE} tintColorClassName="accent-icon-subtle" />
  </CaseIcon>
)
