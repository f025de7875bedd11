// The app shows these pages in a frame. They say 'ready', get one task and answer once.

const app = window.parent
export let answer = () => {}

/** Texts become text, never markup. */
export function element(name, properties, ...children) {
  const made = Object.assign(document.createElement(name), properties)
  made.append(...children.filter(Boolean))
  return made
}
export const text = (className, content) => element('p', { className }, content)
export const picture = (src, className = '') => element('img', { src, className, alt: '' })
export const button = (label, onclick, className = '') => element('button', { onclick, className }, label)
/** Leads back to the app, where nothing was done. */
export const leave = (label) => button(label, () => answer({ ok: false }))

export function show(title, content, ...buttons) {
  document.body.replaceChildren(
    element('header', {}, title),
    element('main', {}, ...content),
    element('div', { className: 'buttons' }, ...buttons),
  )
}

/** What is shared, as friends see it. */
export const shared = ({ what, pictures }) =>
  what.type === 'web'
    ? element(
        'div',
        { className: 'card' },
        what.imageUrl && picture(what.imageUrl),
        element('div', {}, text('', what.title), text('quiet', what.summary)),
      )
    : element('div', { className: 'pictures' }, ...pictures.map((one) => picture(URL.createObjectURL(one))))

export function work(tasks) {
  window.addEventListener('message', ({ source, origin, data }) => {
    if (source !== app || !tasks[data.task]) return
    answer = (result) => app.postMessage(result, origin)
    tasks[data.task](data)
  })
  app.postMessage('ready', '*')
}
