import { computed, ref, shallowRef } from 'vue'
import { classList } from '@/data/bands'
import { errorJSON } from '@/data/values'
import { dialogs, events, pages } from '@/phone'
import {
  bandMemberByBandIdUserIdPartNamRole,
  createBandWithPara,
  getBandWithBandId,
  updateBandWithPara,
} from '@/services/bands'
import { getCrntUserId } from '@/services/currentUser'
import { allHold, covered, useLoaded, useOnce, useWayOut } from '@/ui'

/** The form of a band. Once there is one, its class stays and its parts only grow. */
export function useBandEditor() {
  const bandId = ref('')
  const bandName = ref('')
  const className = ref('')
  const marked = ref<string[]>([])
  /** The parts that the band has already. */
  const locked = shallowRef<string[]>([])
  const partList = computed(() => classList.find((one) => one.className === className.value)?.partList ?? [])
  const leave = useWayOut()

  const { busy, failed, load } = useLoaded(async () => {
    const { results } = await getBandWithBandId(bandId.value)
    const [band] = results
    if (!band) {
      events.emit('success')
      return pages.back()
    }
    if (band.creator.objectId !== getCrntUserId()) return leave('没有权限')
    bandName.value = band.bandName
    className.value = band.className
    locked.value = marked.value = band.partList
  })

  function open(id = '') {
    bandId.value = id
    if (id) return load()
    className.value = classList[0]!.className
  }

  function chooseClass(name: string) {
    const isChosen = name === className.value
    if (bandId.value && !isChosen) return dialogs.toast('乐团类型不可修改')
    if (!bandId.value && isChosen) return
    className.value = name
    marked.value = locked.value
  }
  function togglePart(part: string) {
    if (locked.value.includes(part)) return
    marked.value = marked.value.includes(part) ? marked.value.filter((one) => one !== part) : [...marked.value, part]
  }

  async function store(partList: string[]) {
    const fields = { partList, bandName: bandName.value }
    if (bandId.value) return void (await updateBandWithPara(fields, bandId.value))
    const { objectId } = await createBandWithPara({ ...fields, className: className.value })
    // the creator plays in no part
    await bandMemberByBandIdUserIdPartNamRole(objectId, getCrntUserId(), ' ', '0')
  }

  let isStored = false
  const save = useOnce(async () => {
    if (isStored) return
    const chosen = partList.value.filter((part) => marked.value.includes(part))
    if (!allHold([!!bandName.value, '乐团名称不能为空'], [!!chosen.length, '请选择声部'])) return
    // a band may have parts that its class doesn't name
    const parts = [...chosen, ...locked.value.filter((part) => !partList.value.includes(part))]
    const isNew = !bandId.value
    try {
      await covered(() => store(parts), '加载中..')
      isStored = true
    } catch (error) {
      console.error('band: ', errorJSON(error))
      return dialogs.toast(isNew ? '创建失败,请重试' : '提交失败,请重试')
    }
    events.emit('success')
    leave(isNew ? '创建成功' : '提交成功', { after: 1000, icon: 'success' })
  })

  return {
    bandId,
    bandName,
    className,
    partList,
    marked,
    locked,
    busy,
    failed,
    open,
    load,
    chooseClass,
    togglePart,
    save,
  }
}
