import { computed, ref, shallowRef } from 'vue'
import type { ScoreImage } from '@/data/backend'
import { TAKEN } from '@/data/result'
import { dialogs, media } from '@/phone'
import { upright, uploadPicture } from '@/services/pictures'
import { getScores, saveScores, type ScoreRoom } from '@/services/rooms'
import { covered, useSaving } from '@/ui'

export const imageLimit = 50

/** A quarter turn more; the fourth gives back the address. */
function turned({ src: address, width, height, ...others }: ScoreImage): ScoreImage {
  const src = upright(address) // older ones don't say it, and can't be turned so
  const [, upTo = src, angle = '0'] = /^(.*)\/rotate,(\d+)$/.exec(src) ?? []
  const next = (Number(angle) + 90) % 360
  return { ...others, src: next ? `${upTo}/rotate,${next}` : upTo, width: height, height: width }
}

/** The scores of one room, of the cloud or of a camp's member. They are changed here and saved together. */
export function useScoreImages(room: () => ScoreRoom) {
  const images = shallowRef<ScoreImage[]>([])
  let before: ScoreImage[] = []
  const isChanged = ref(false)
  /** Whether the stored list is known. Until then a save would wipe it. */
  const isKnown = ref(false)
  /** By the room's owner, since the list was loaded from which people have come. */
  const isDeleted = ref(false)
  const busy = ref(false)

  async function load() {
    busy.value = true
    const stored = await getScores(room())
    isKnown.value = stored.code === '0000'
    isDeleted.value = stored.code === TAKEN
    images.value = before = stored.data ?? []
    busy.value = false
  }

  function change(next: ScoreImage[]) {
    images.value = next
    isChanged.value = true
  }
  const replace = (index: number, next: ScoreImage) => change(images.value.with(index, next))

  async function upload(path: string) {
    const { width, height } = await media.pictureInfo(path)
    const sent = await uploadPicture(path)
    if (!sent.data) throw new Error(sent.info)
    change([...images.value, { src: sent.data, width, height }])
  }

  async function add(from: 'camera' | 'album') {
    const count = imageLimit - images.value.length
    const paths = await media.pickPictures({ from: [from], count }).catch(() => []) // the user has changed their mind
    if (!paths.length) return
    try {
      await covered(async () => {
        for (const path of paths) await upload(path)
      }, '上传中')
      dialogs.toast('上传成功', { ms: 1000 })
    } catch (error) {
      console.error('a score is not uploaded:', error)
      dialogs.toast('上传错误', { ms: 1000 })
    }
  }

  /** Answers whether everything is stored. */
  const save = useSaving({
    write: () =>
      saveScores(
        room(),
        before,
        images.value.map((image) => ({ ...image, src: upright(image.src) })),
      ),
    busy: '保存中',
    done(stored) {
      images.value = before = stored
      isChanged.value = false
      return '保存成功'
    },
    failed: { [TAKEN]: '这间琴房已被删除，不能再保存乐谱', else: '保存失败，请重试' },
  })

  return {
    images,
    isChanged,
    isKnown,
    isDeleted,
    busy,
    load,
    add,
    save,
    hasPlace: computed(() => isKnown.value && images.value.length < imageLimit),
    rotate: (index: number) => replace(index, turned(images.value[index]!)),
    rename: (index: number, scoreRename: string) => replace(index, { ...images.value[index]!, scoreRename }),
    remove: (index: number) => change(images.value.toSpliced(index, 1)),
    /** Answers where the picture is now. */
    move(index: number, by: 1 | -1): number {
      const to = Math.min(images.value.length - 1, Math.max(0, index + by))
      change(images.value.toSpliced(index, 1).toSpliced(to, 0, images.value[index]!))
      return to
    },
  }
}
