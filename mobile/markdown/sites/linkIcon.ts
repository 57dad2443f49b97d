/** The mark that stands for a site whatever its own icon is, or null. */
export const resolveMarkdownLinkIcon = (host: string): "github" | null =>
  /(?:^|\.)github\.com$/i.test(host) ? "github" : null
