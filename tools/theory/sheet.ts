import { drawStaff, type StaffPicture } from '../../src/webviews/musicTheory/notation/drawing/drawStaff'

export interface Picture {
  /** Of its element. */
  id: string
  /** Below `public/static/`. */
  file: string
}

/** An element to be photographed. */
export function picture(file: string, width: number) {
  const host = add(document.body, 'section')
  host.id = file.replace(/\W/g, '-')
  host.style.width = `${width}px`
  return { host, file }
}

export function add<K extends keyof HTMLElementTagNameMap>(host: HTMLElement, tag: K, text = '', name = '') {
  const element = host.appendChild(document.createElement(tag))
  element.textContent = text
  element.className = name
  return element
}

/** A stave as wide as its place. */
export const staff = (host: HTMLElement, options: StaffPicture) => drawStaff(add(host, 'div'), options)
