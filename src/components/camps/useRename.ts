import { h, shallowRef } from 'vue'
import ModalInput from '../ModalInput/ModalInput.vue'
import { nameOf } from '@/data/camps'
import type { HandedRow } from '@/data/rows'
import { dialogs } from '@/phone'
import { remarkCampMemberName } from '@/services/camps'
import { useTaskStore } from '@/store'
import { succeeded } from '@/ui'

type Member = HandedRow<'campMember'>

/** Gives a member another name in the camp. The page shows `RenameDialog`. */
export function useRename(renamed?: (member: Member, name: string) => void) {
  const tasks = useTaskStore()
  const member = shallowRef<Member>()

  async function submit({ value }: { value: string }) {
    const { objectId = '' } = member.value!
    const renamedMember = member.value!
    member.value = undefined
    if (!value) return dialogs.toast('名称不能为空')
    if (!succeeded(await remarkCampMemberName(objectId, value), '修改姓名失败')) return
    dialogs.toast('修改姓名成功')
    if (objectId === tasks.campRelation.objectId) tasks.setCampMemberName(value)
    renamed?.(renamedMember, value)
  }

  const RenameDialog = () =>
    member.value &&
    h(ModalInput, {
      cause: 'rename-teacher',
      title: '修改姓名',
      subTitle: '营员姓名',
      placeholder: '请输入营员姓名',
      inputValue: nameOf(member.value),
      onCancel: () => (member.value = undefined),
      onSubmit: submit,
    })
  const open = (whom: Member) => (member.value = whom)
  return { open, RenameDialog }
}
