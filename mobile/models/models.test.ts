import { expect, it } from "vitest"
import { genericTile, modelBrand } from "./modelBrand"
import { modelDisplayLabel, selectCommonModels } from "./modelCatalog"

it.each([
  ["openai/gpt-5.6-sol", "gpt-5.6-sol", "GPT-5.6 Sol"],
  ["qwen3-235b-a22b", "qwen3-235b-a22b", "Qwen3 235b A22B"],
  ["", "glm-4.5", "GLM-4.5"],
  ["", "gpt-4o-mini", "GPT-4o Mini"],
  ["", "llama-3-1-70b", "Llama 3.1 70b"],
  ["deepseek-v3.2", "", "DeepSeek V3.2"],
  ["", "o3", "O3"],
  ["", "My Model", "My Model"],
  ["Kimi_K3", "?", "Kimi K3"],
  ["abc/", "", "Abc/"]
])("names the model %s %s", (slug, name, label) => {
  expect(modelDisplayLabel({ slug, name })).toBe(label)
})

it("offers five common models, and the default first if it is not among them", () => {
  const slugs = ["x", "kimi-k3", "deepseek-v4-pro", "gpt-5.6-luna", "gpt-5.6-sol", "claude-opus-4-6"]
  const models = slugs.map((slug) => ({
    slug,
    isDefault: slug === "x",
    isUnavailable: slug === "gpt-5.6-sol"
  }))
  const chosen = (from: typeof models) =>
    selectCommonModels(from, ({ slug }) => ({ slug, name: slug })).map(({ slug }) => slug)
  expect(chosen(models)).toEqual(["x", "claude-opus-4-6", "gpt-5.6-luna", "deepseek-v4-pro", "kimi-k3"])
  expect(chosen(models.map((model) => ({ ...model, isUnavailable: model.slug === "x" })))[0]).toBe(
    "claude-opus-4-6"
  )
})

it.each([
  ["o3-mini", "", "openai"],
  ["o5", "", "generic"],
  ["deepseek-r1-distill-qwen-7b", "", "deepseek"],
  ["chatglm3-6b", "", "glm"],
  ["llama3.1", "", "meta"],
  ["m-1", "通义千问", "qwen"]
])("knows whose model %s %s is", (slug, label, brand) => {
  expect(modelBrand(slug, label)).toBe(brand)
})

it.each([
  ["abc", "A", "#7c3aed"],
  ["My Model", "M", "#0891b2"],
  ["通义", "通", "#2563eb"],
  ["  ", "?", "#2563eb"]
])("gives %s a tile of its own", (name, letter, color) => {
  expect(genericTile(name)).toEqual({ letter, color })
})
