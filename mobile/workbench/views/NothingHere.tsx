import { AppText } from "../../theme/text/AppText"

/** In place of a list of the workbench that is empty. */
export function NothingHere({ text }: { readonly text: string }) {
  return <AppText className="px-4 py-10 text-center text-sm text-foreground-muted">{text}</AppText>
}
