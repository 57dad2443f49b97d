import { fileBasename, withoutLineSuffix } from "./filePaths"
import { videoMimeType } from "./mediaTypes"

const FILE_ICONS = {
  agents: { names: "agents.md" },
  astro: { endings: "astro" },
  babel: {
    names: ".babelrc .babelrc.json babel.config.js babel.config.cjs babel.config.json babel.config.mjs"
  },
  bash: { names: ".bash_profile .bashrc .zprofile .zshenv .zshrc", endings: "bash fish sh zsh" },
  biome: { names: "biome.json biome.jsonc" },
  browserslist: { names: ".browserslistrc" },
  bun: { names: "bun.lock bun.lockb bunfig.toml" },
  c: { endings: "c h" },
  claude: { names: "claude.md" },
  cpp: { endings: "cc cpp cxx hh hpp hxx inl" },
  css: { endings: "css less postcss" },
  database: { endings: "db sql sqlite sqlite3" },
  default: {},
  docker: {
    names: `.dockerignore compose.yaml compose.yml docker-compose.yaml docker-compose.yml docker-compose.override.yml
      dockerfile`
  },
  eslint: {
    names: `.eslintignore .eslintrc .eslintrc.cjs .eslintrc.js .eslintrc.json .eslintrc.yaml .eslintrc.yml
      eslint.config.js eslint.config.cjs eslint.config.mjs eslint.config.mts eslint.config.ts`
  },
  font: { endings: "eot woff woff2" },
  git: { names: ".gitattributes .gitignore .gitkeep .gitmodules" },
  go: { endings: "go" },
  graphql: { endings: "gql graphql" },
  html: { endings: "htm html" },
  image: { endings: "avif bmp gif ico icns jpeg jpg png webp" },
  javascript: { endings: "js mjs" },
  json: { endings: "json jsonc" },
  markdown: { endings: "md mdx mdx.tsx" },
  nextjs: { names: "next.config.js next.config.mjs next.config.mts next.config.ts" },
  oxc: { names: ".oxlintrc.json" },
  package: { names: "package.json" },
  pnpm: { names: "pnpm-lock.yaml pnpm-workspace.yaml" },
  postcss: {
    names: `.postcssrc .postcssrc.json .postcssrc.yaml .postcssrc.yml postcss.config.js postcss.config.cjs
      postcss.config.mjs postcss.config.ts`
  },
  prettier: {
    names: `.prettierignore .prettierrc .prettierrc.json .prettierrc.cjs .prettierrc.js .prettierrc.mjs
      .prettierrc.toml .prettierrc.yaml .prettierrc.yml prettier.config.js prettier.config.cjs prettier.config.mjs`
  },
  python: { endings: "py pyi pyw pyx" },
  react: { endings: "jsx tsx" },
  readme: { names: "readme.md" },
  ruby: { names: "gemfile rakefile", endings: "erb rake rb" },
  rust: { endings: "rs" },
  sass: { endings: "sass scss" },
  stylelint: {
    names: `.stylelintignore .stylelintrc .stylelintrc.cjs .stylelintrc.js .stylelintrc.json .stylelintrc.mjs
      .stylelintrc.yaml .stylelintrc.yml stylelint.config.js stylelint.config.cjs stylelint.config.mjs`
  },
  svelte: { endings: "svelte" },
  svg: { endings: "svg" },
  svgo: { names: "svgo.config.js svgo.config.cjs svgo.config.mjs svgo.config.ts" },
  swift: { endings: "swift" },
  table: { endings: "csv tsv" },
  tailwind: { names: "tailwind.config.js tailwind.config.cjs tailwind.config.mjs tailwind.config.ts" },
  terraform: { names: ".terraform.lock.hcl", endings: "tf tfstate tfvars" },
  text: { endings: "env env.development env.local env.production ini txt" },
  tsconfig: { names: "tsconfig.json" },
  typescript: { endings: "cts mts ts" },
  video: {},
  vite: { names: "vite.config.js vite.config.mjs vite.config.mts vite.config.ts" },
  vscode: { endings: "code-workspace" },
  vue: { endings: "vue" },
  wasm: { endings: "wasm" },
  webpack: {
    names: "webpack.config.js webpack.config.babel.js webpack.config.cjs webpack.config.mjs webpack.config.ts"
  },
  yml: { endings: "yml yaml" },
  zig: { endings: "zig" },
  zip: { endings: "7z bz2 gz jar rar tar tgz zip" }
} as const satisfies Readonly<Record<string, { readonly names?: string; readonly endings?: string }>>

export type MarkdownFileIconKey = keyof typeof FILE_ICONS

const keysOf = (kind: "names" | "endings"): ReadonlyMap<string, MarkdownFileIconKey> =>
  new Map(
    Object.entries<{ readonly names?: string; readonly endings?: string }>(FILE_ICONS).flatMap(
      ([key, files]) =>
        (files[kind]?.split(/\s+/) ?? []).map((text) => [text, key as MarkdownFileIconKey] as const)
    )
  )

const FILE_ICON_BY_NAME = keysOf("names")
const FILE_ICON_BY_SUFFIX = keysOf("endings")

/** The kind of picture that stands for a file. The longest known ending counts. */
export const resolveMarkdownFileIcon = (path: string): MarkdownFileIconKey => {
  const name = withoutLineSuffix(fileBasename(path)).toLowerCase()
  if (name.includes(".") && videoMimeType({ name }) !== null) return "video"
  const known = FILE_ICON_BY_NAME.get(name)
  if (known !== undefined) return known
  if (/^tsconfig\..*\.json$/.test(name)) return "tsconfig"
  // No known ending has more than two parts.
  const parts = name.split(".").slice(1).slice(-2)
  const endings = parts.map((_, index) => parts.slice(index).join("."))
  return (
    endings.map((ending) => FILE_ICON_BY_SUFFIX.get(ending)).find((icon) => icon !== undefined) ?? "default"
  )
}
