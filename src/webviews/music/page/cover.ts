/** What lies over the page until the music is there, with a way back: it stands in the page's own markup. */
const element = () => document.getElementById('main_mask_white')!

export const cover = {
  onBack: (run: () => void) => element().querySelector('button')!.addEventListener('click', run),
  lift: () => (element().hidden = true),
  fail(text = '加载乐谱文件失败') {
    element().querySelector('p')!.textContent = text
    element().hidden = false
  },
}
