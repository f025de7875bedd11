const SVG = 'http://www.w3.org/2000/svg'

/** What notation is drawn with. Nothing else from a score file gets into a page that can reach the phone. */
const DRAWN = new Set(
  'svg defs symbol g use path polygon polyline line rect circle ellipse text tspan clipPath'.split(' '),
)

/** A score's markup as an element of the page, without anything that could act. */
export function parseDrawing(markup: string): SVGSVGElement {
  const parsed = new DOMParser().parseFromString(markup, 'image/svg+xml')
  const drawing = parsed.documentElement
  if (drawing.namespaceURI !== SVG || drawing.localName !== 'svg' || parsed.querySelector('parsererror'))
    throw new Error('the score holds no drawing')
  for (const element of parsed.querySelectorAll('*')) {
    if (element.namespaceURI !== SVG || !DRAWN.has(element.localName)) element.remove()
    else for (const attribute of [...element.attributes]) if (acts(attribute)) element.removeAttributeNode(attribute)
  }
  return document.importNode(drawing as Element as SVGSVGElement, true)
}

const acts = ({ localName, value }: Attr) =>
  localName.startsWith('on') || (localName === 'href' && !value.startsWith('#'))
