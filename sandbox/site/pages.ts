// The legal pages of the product's site. What they say is invented, as is everything here; the links are of every kind
// that such a page can have.

interface SitePage {
  readonly title: string
  readonly body: string
}

const list = (...items: ReadonlyArray<string>) =>
  `<ul>${items.map((item) => `<li>${item}</li>`).join("")}</ul>`

export const SITE_PAGES = {
  "/legal": {
    title: "法律信息",
    body: `<p>使用梧岚之前，请阅读以下文件。</p>${list(
      '<a href="privacy-policy">隐私政策</a>',
      '<a href="terms-of-service">服务条款</a>',
      '<a href="security-policy">安全说明</a>',
      '<a href="legal/2019">2019 年的旧版条款</a>'
    )}<p>有疑问请写信到 <a href="mailto:legal@example.com">legal@example.com</a>，也可以在
    <a href="https://example.com/registry">备案查询网站</a> 核对我们的信息。</p>`
  },
  "/privacy-policy": {
    title: "隐私政策",
    body: `<p>目录：<a href="#storage">保存在哪里</a>、<a href="#rights">您的权利</a></p>
    <h2>我们收集什么</h2><p>登录需要手机号。案卷、会话和材料留在您自己的电脑上，我们看不到。</p>
    <h2 id="storage">保存在哪里</h2><p>手机只保留您看过的内容，随时可以在“本地存储”里清除。手机和电脑之间转交的内容是加密的，经手的服务器读不出来。</p>
    <h2 id="rights">您的权利</h2><p>您可以随时导出、更正或删除账号资料。注销账号后，账号资料会在三十日内删除。</p>
    <p><a href="/legal">返回法律信息</a></p>`
  },
  "/terms-of-service": {
    title: "服务条款",
    body: `<h2>服务内容</h2><p>梧岚协助执业律师处理案件。生成的内容仅供参考，不能代替律师的判断。</p>
    <h2>您的责任</h2><p>请妥善保管登录凭证，并遵守执业纪律和保密义务。</p>
    <p><a href="/legal">返回法律信息</a></p>`
  },
  "/security-policy": {
    title: "安全说明",
    body: `<h2>发现漏洞</h2><p>请写信到 <a href="mailto:security@example.com">security@example.com</a>，我们会在两个工作日内回复。</p>
    <p><a href="/legal">返回法律信息</a></p>`
  }
} as const satisfies Readonly<Record<`/${string}`, SitePage>>

export const pageHtml = ({ body, title }: SitePage): string => `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title} · 梧岚</title>
<style>
  :root { color-scheme: light dark }
  body { max-width: 40em; margin: 0 auto; padding: 24px 20px 48px; font: 17px/1.8 system-ui, sans-serif }
  h1 { font-size: 1.5em } h2 { margin-top: 2em; font-size: 1.15em }
  li { padding: 6px 0 }
</style></head>
<body><h1>${title}</h1>${body}
<script>document.title = "Scripts run here."</script></body></html>`
