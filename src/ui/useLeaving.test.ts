import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { fakePhone } from '@/phone/fake'
import { useChanged, useLeaving } from './useLeaving'

it('asks before something that was changed is left, and no more once it is stored', async () => {
  let pressBack = () => false
  const [modal, back] = [vi.fn(async () => 'cancel' as const), vi.fn(async () => {})]
  fakePhone({
    dialogs: { modal },
    pages: { back },
    view: { onBack() {} },
    onBackPress: (run) => void (pressBack = run),
  })
  const form = reactive({ text: '' })
  const { isChanged, keep } = useChanged(form)
  const leave = useLeaving(isChanged)
  expect(pressBack()).toBe(false)
  form.text = '长音'
  expect(pressBack()).toBe(true)
  await expect.poll(() => modal).toHaveBeenCalledOnce()
  expect(back).not.toHaveBeenCalled()
  keep()
  expect(pressBack()).toBe(false)

  form.text = '音阶'
  await leave()
  expect([pressBack(), back.mock.calls.length]).toEqual([false, 1])
})
