import { AppText } from "../text/AppText"

/** Says at the end of a page how many entries could not be read: otherwise the page would seem complete. */
export function LeftOutNote({ count = 0 }: { readonly count?: number | undefined }) {
  return (
    count > 0 && (
      <AppText className="px-2 pt-4 text-sm text-foreground-muted">
        {`另有 ${count} 项没有读出，请到电脑上查看。`}
      </AppText>
    )
  )
}
