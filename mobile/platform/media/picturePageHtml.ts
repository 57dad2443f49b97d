const escaped = (text: string): string =>
  text.replaceAll("&", "&amp;").replaceAll('"', "&quot;").replaceAll("<", "&lt;")

/** A page with nothing on it but a picture, no wider than the screen, nor than a sheet of paper. */
export const picturePageHtml = (uri: string, name: string): string =>
  `<!doctype html>
<meta name="viewport" content="width=device-width, minimum-scale=1, maximum-scale=10">
<meta name="referrer" content="no-referrer">
<style>
  body { margin: 0; min-height: 100vh; display: flex; background: black; color: white }
  img { margin: auto; max-width: min(100%, 48rem); flex: none }
</style>
<img src="${escaped(uri)}" alt="${escaped(name)}">`
