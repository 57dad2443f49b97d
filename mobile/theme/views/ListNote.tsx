import { AppText } from "../text/AppText"

/** In place of the rows of a list that has none. */
export function ListNote({ text }: { readonly text: string }) {
  return <AppText className="px-8 py-10 text-center text-base text-foreground-muted">{text}</AppText>
}
