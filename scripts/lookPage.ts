/** Something that a screen reader's user would stumble over. */
export interface Stumble {
  readonly help: string
  readonly nodes: ReadonlyArray<{ readonly html: string }>
}

/** A screen, and its pictures by their files beside the page. */
export interface Look {
  readonly name: string
  readonly address: string
  readonly pictures: Array<string>
  readonly stumbles: ReadonlyArray<Stumble>
}

const text = (value: string) => value.replaceAll("&", "&amp;").replaceAll("<", "&lt;")

/** One page with everything that was looked at. */
export const pageOf = (looks: ReadonlyArray<Look>) => `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><title>梧岚</title>
<style>
  body { font: 15px/1.5 system-ui; margin: 24px; background: #f4f4f5; color: #18181b }
  section { margin-bottom: 40px } h2 { margin: 0 } small { color: #52525b }
  .pictures { display: flex; gap: 12px; align-items: start; overflow-x: auto; padding: 12px 0 }
  img { height: 420px; border-radius: 8px; box-shadow: 0 1px 4px #0003 }
  code { font-size: 12px }
</style>
${looks
  .map(
    ({
      address,
      name,
      pictures,
      stumbles
    }) => `<section id="${name}"><h2>${name}</h2><small>${text(address)}</small>
<div class="pictures">${pictures.map((file) => `<a href="${file}"><img loading="lazy" src="${file}" alt="${file}"></a>`).join("")}</div>
${stumbles.map(({ help, nodes }) => `<p>${text(help)} (${nodes.length})<br><code>${text(nodes[0]?.html.slice(0, 300) ?? "")}</code></p>`).join("")}
</section>`
  )
  .join("\n")}
</html>`
