import { AppText } from "../text/AppText"

/** Ends a page that would pass for whole. */
export function LeftOutNote({ count = 0 }: { readonly count?: number | undefined }) {
  return (
    count > 0 && (
      <AppText className="px-2 pt-4 text-sm text-foreground-muted">
        {`另有 ${count} 项没有读出，请到电脑上查看。`}
      </AppText>
    )
  )
}
