import { h, shallowRef } from 'vue'
import ModalInput from '../ModalInput/ModalInput.vue'
import { nameAmong } from '@/data/names'
import type { HandedRow } from '@/data/rows'
import { remarkCampMemberName } from '@/services/camps'
import { useTaskStore } from '@/store'
import { allHold, useSaving } from '@/ui'

type Member = HandedRow<'campMember'>

/** Gives a member another name in the camp. The page shows `RenameDialog`. */
export function useRename(renamed?: (member: Member, name: string) => void) {
  const tasks = useTaskStore()
  const member = shallowRef<Member>()

  const save = useSaving({
    ready: (name: string) => allHold([!!name, '名称不能为空']),
    write: (_draft, name: string) => remarkCampMemberName(member.value!.objectId!, name),
    done: '修改姓名成功',
    failed: '修改姓名失败',
  })
  /** What was typed stays until it is stored. */
  async function submit({ value }: { value: string }) {
    const name = value.trim()
    if (!(await save(name))) return false
    if (member.value!.objectId === tasks.campRelation.objectId) tasks.setCampMemberName(name)
    renamed?.(member.value!, name)
    member.value = undefined
    return true
  }

  const RenameDialog = () =>
    member.value &&
    h(ModalInput, {
      cause: 'rename-teacher',
      title: '修改姓名',
      subTitle: '营员姓名',
      placeholder: '请输入营员姓名',
      inputValue: nameAmong(member.value.remarkName, member.value.userInfo?.nickName),
      onCancel: () => (member.value = undefined),
      onSubmit: submit,
    })
  const open = (whom: Member) => (member.value = whom)
  return { open, RenameDialog }
}
