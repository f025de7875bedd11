import { computed, ref, shallowRef } from 'vue'
import { classList } from '@/data/bands'
import { toggled } from '@/data/values'
import { dialogs, pages } from '@/phone'
import { changeBand, foundBand, getBandWithBandId } from '@/services/bands'
import { me } from '@/services/currentUser'
import { allHold, useInFront, useLoaded, useSaving, useWayOut } from '@/ui'

/** The form of a band. Once there is one, its class stays and its parts only grow. */
export function useBandEditor() {
  const bandId = ref('')
  const bandName = ref('')
  const className = ref('')
  const marked = ref<string[]>([])
  /** The parts that the band has already. */
  const locked = shallowRef<string[]>([])
  const partList = computed(() => classList.find((one) => one.className === className.value)?.partList ?? [])
  let knownName = ''
  const leave = useWayOut()
  const isInFront = useInFront()

  const { busy, failed, load } = useLoaded(async () => {
    const { results } = await getBandWithBandId(bandId.value)
    const [band] = results
    if (!band) return isInFront() && pages.back()
    if (band.creator.objectId !== me().objectId) return leave('没有权限')
    bandName.value = knownName = band.bandName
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
    if (!locked.value.includes(part)) marked.value = toggled(marked.value, part)
  }

  /** In the order of the class, which needn't name all parts that a band has. */
  const chosen = () => partList.value.filter((part) => marked.value.includes(part))
  const ready = () => allHold([!!bandName.value, '乐团名称不能为空'], [!!chosen().length, '请选择声部'])
  const create = useSaving({
    ready,
    write: (draft) => foundBand({ bandName: bandName.value, className: className.value, partList: chosen() }, draft),
    busy: '加载中..',
    done: '创建成功',
    failed: '创建失败,请重试',
    closes: true,
  })
  const change = useSaving({
    ready,
    // a name that was left as it is may have been changed on another phone
    write: () =>
      changeBand(
        { partList: chosen(), ...(bandName.value !== knownName && { bandName: bandName.value }) },
        bandId.value,
      ),
    busy: '加载中..',
    done: '提交成功',
    failed: '提交失败,请重试',
    closes: true,
  })
  const save = () => (bandId.value ? change() : create())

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
