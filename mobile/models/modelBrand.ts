/** Tried in this order, on the text in lower case: the first that matches names the vendor. */
const BRANDS = {
  openai: /openai|\bgpt[-_ ]?\d|\bgpt\b|\bo[1-4](?:[-_ ]|$)|codex|chatgpt/,
  claude: /claude|anthropic/,
  gemini: /gemini|gemma|google|vertex/,
  meta: /\bllama|\bmeta\b/,
  mistral: /mistral|mixtral|codestral|pixtral|magistral/,
  xai: /\bgrok\b|\bxai\b|\bx\.ai\b/,
  cohere: /cohere|command-r|\baya\b/,
  perplexity: /perplexity|\bsonar\b|\bpplx/,
  nvidia: /nvidia|nemotron/,
  azure: /azure|microsoft|copilot|\bphi-?\d/,
  huggingface: /hugging ?face|\bhf\b/,
  deepseek: /deepseek/,
  qwen: /qwen|qwq|qvq|通义|阿里|alibaba|bailian|dashscope|百炼/,
  glm: /\bglm|chatglm|智谱|zhipu|\bzai\b|bigmodel|\bz\.ai\b/,
  kimi: /\bkimi|moonshot|月之暗面/,
  minimax: /minimax|hailuo|海螺|abab/,
  doubao: /doubao|豆包|volc|火山|bytedance|字节|\bseed[-_ ]/,
  wenxin: /ernie|wenxin|文心|baidu|百度|qianfan|千帆/,
  hunyuan: /hunyuan|混元|tencent|腾讯|yuanbao|元宝/,
  spark: /\bspark|星火|iflytek|讯飞/,
  stepfun: /stepfun|\bstep-?\d|阶跃/,
  yi: /\byi-\d|\byi-(?:lightning|large|medium|vision)|零一|zeroone|lingyi|\b01\.ai\b/,
  baichuan: /baichuan|百川/,
  sensenova: /sensenova|sensechat|商汤|日日新/,
  internlm: /internlm|intern-?vl|书生|shanghai ai lab/,
  openrouter: /openrouter/,
  siliconflow: /silicon|硅基/,
  together: /together/,
  fireworks: /fireworks/,
  groq: /\bgroq\b/,
  modelscope: /modelscope|魔搭/,
  ollama: /ollama/,
  lmstudio: /lm ?studio|lmstudio/,
  vllm: /\bvllm\b/
} as const

export type ModelBrandKey = keyof typeof BRANDS | "generic"

const brandOf = (text: string): ModelBrandKey | undefined => {
  const written = text.toLowerCase()
  return (Object.keys(BRANDS) as Array<keyof typeof BRANDS>).find((brand) => BRANDS[brand].test(written))
}

export const modelBrand = (slug: string, label: string): ModelBrandKey =>
  brandOf(slug) ?? brandOf(label) ?? "generic"

const OWN_COLOURS: Readonly<Partial<Record<ModelBrandKey, string>>> = {
  openai: "#10A37F",
  kimi: "#4F5BD5",
  glm: "#3D5AFE",
  ollama: "#C2410C"
}

const IN_TEXT_COLOUR: ReadonlySet<ModelBrandKey> = new Set(["xai", "groq", "lmstudio"])

/** The colour that a logo of one tone is drawn in. */
export const modelBrandIconColor = (brand: ModelBrandKey, foreground: string): string | undefined =>
  IN_TEXT_COLOUR.has(brand) ? foreground : OWN_COLOURS[brand]

const TILE_COLOURS = [
  "#2563eb",
  "#0d9488",
  "#7c3aed",
  "#d97706",
  "#db2777",
  "#0891b2",
  "#64748b",
  "#2563eb"
] as const

/** For a model of no known vendor: its initial, on a colour that its name always gives. */
export const genericTile = (text: string): { readonly letter: string; readonly color: string } => {
  const name = text.trim()
  const hash = Array.from(name, (character) => character.charCodeAt(0)).reduce(
    (sum, unit) => (Math.imul(sum, 31) + unit) >>> 0,
    0
  )
  return {
    letter: /[A-Za-z0-9\u4e00-\u9fff]/.exec(name)?.[0].toUpperCase() ?? "?",
    color: TILE_COLOURS[hash % TILE_COLOURS.length]!
  }
}
