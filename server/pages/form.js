// Sends what was typed without leaving the page: where the line is dead, a browser would lose both.
addEventListener('submit', async (event) => {
  const { target: form, submitter: button } = event
  if (!button || !form.querySelector('input:not([type=hidden])')) return
  event.preventDefault()
  button.disabled = true
  function tell(text) {
    const problem = document.querySelector('[role=alert]') ?? document.createElement('p')
    problem.setAttribute('role', 'alert')
    problem.textContent = text
    form.before(problem)
    button.disabled = false
  }
  try {
    const answer = await fetch(form.action, { method: 'POST', body: new URLSearchParams(new FormData(form)) })
    if (answer.redirected) return location.assign(answer.url)
    const next = new DOMParser().parseFromString(await answer.text(), 'text/html')
    const main = next.querySelector('main')
    // a refusal is no page
    if (!main) return tell('现在提交不了，请过一会儿再试。')
    document.querySelector('main').replaceWith(main)
    document.title = next.title
    scrollTo(0, 0)
  } catch {
    tell('网络错误，请重试。')
  }
})
