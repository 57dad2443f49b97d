/**
 * Turns the logos of model vendors and agents into mobile/models/brandArtwork.ts. Run it after a change of the
 * table below:
 *
 *     npx node scripts/drawBrandArtwork.ts
 *
 * The drawings are the static set of Lobe Icons (MIT; its notice stands in mobile/models/LICENSE). The set has a
 * thousand, so it is fetched for this run only and is no dependency of the app.
 */
import { readFileSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import { runPackage } from "./runProgram.ts"
import { withPackages } from "./withPackages.ts"

const ARTWORK = join(import.meta.dirname, "../mobile/models/brandArtwork.ts")
const ICON_SET = "@lobehub/icons-static-svg@1.107.0"

/** The key of the vendor or agent, its name, and the drawing of the set. */
const LOGOS: Record<string, readonly [label: string, drawing: string]> = {
  openai: ["OpenAI", "openai"],
  claude: ["Claude", "claude-color"],
  gemini: ["Gemini", "gemini-color"],
  meta: ["Meta Llama", "meta-color"],
  mistral: ["Mistral", "mistral-color"],
  xai: ["xAI Grok", "grok"],
  cohere: ["Cohere", "cohere-color"],
  perplexity: ["Perplexity", "perplexity-color"],
  nvidia: ["NVIDIA", "nvidia-color"],
  azure: ["Azure", "azure-color"],
  huggingface: ["Hugging Face", "huggingface-color"],
  deepseek: ["DeepSeek", "deepseek-color"],
  qwen: ["通义千问", "qwen-color"],
  glm: ["智谱 GLM", "zhipu"],
  kimi: ["Kimi", "kimi"],
  minimax: ["MiniMax", "minimax-color"],
  doubao: ["豆包", "doubao-color"],
  wenxin: ["文心一言", "wenxin-color"],
  hunyuan: ["腾讯混元", "hunyuan-color"],
  spark: ["讯飞星火", "spark-color"],
  stepfun: ["阶跃星辰", "stepfun-color"],
  yi: ["零一万物", "yi-color"],
  baichuan: ["百川智能", "baichuan-color"],
  sensenova: ["商汤日日新", "sensenova-color"],
  siliconflow: ["硅基流动", "siliconcloud-color"],
  groq: ["Groq", "groq"],
  modelscope: ["魔搭社区", "modelscope-color"],
  ollama: ["Ollama", "ollama"],
  lmstudio: ["LM Studio", "lmstudio"],
  vllm: ["vLLM", "vllm-color"],
  antigravity: ["Antigravity", "antigravity"],
  cursor: ["Cursor", "cursor"],
  opencode: ["OpenCode", "opencode"]
}

/** What stands within the drawing, with names for its gradients that are the same in every run. */
const artwork = (key: string, label: string, svg: string) => {
  const inner = svg.replace(/^<svg[^>]*>(?:<title>[^<]*<\/title>)?/, "").replace(/<\/svg>\s*$/, "")
  const ids = [...inner.matchAll(/ id="([^"]+)"/g)].map(([, id = ""]) => id)
  const named = ids.reduce((text, id, index) => text.replaceAll(id, `veskora-${key}-${index}`), inner)
  const isMono = !named.includes(' fill="')
  const body = isMono ? `<g fill="currentColor" fill-rule="evenodd">${named}</g>` : named
  return `  ${key}: { label: ${JSON.stringify(label)}, tone: "${isMono ? "mono" : "color"}", body: ${JSON.stringify(body)} }`
}

await withPackages([ICON_SET], async (folder) => {
  const drawn = Object.entries(LOGOS).map(([key, [label, drawing]]) =>
    artwork(key, label, readFileSync(join(folder, `@lobehub/icons-static-svg/icons/${drawing}.svg`), "utf8"))
  )
  writeFileSync(
    ARTWORK,
    `// Written by scripts/drawBrandArtwork.ts, where a logo is changed or added.
// The drawings are Lobe Icons, MIT licence: see LICENSE beside this file.
import type { ModelBrandKey } from "./modelBrand"

/** The logo of a vendor of models, or of an agent that runs those of others. */
export interface BrandArtwork {
  readonly label: string
  /** A drawing in one tone takes the colour around it. */
  readonly tone: "mono" | "color"
  /** What stands within an SVG element whose box is 24 by 24. */
  readonly body: string
}

export type ArtworkKey = ModelBrandKey | "antigravity" | "cursor" | "opencode"

export const BRAND_ARTWORK: Readonly<Partial<Record<ArtworkKey, BrandArtwork>>> = {
${drawn.join(",\n")}
}
`
  )
  await runPackage("oxfmt/bin/oxfmt", [ARTWORK])
})
