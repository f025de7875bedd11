import { computed, ref, shallowRef } from 'vue'
import type { FindBanner, FindGroup, FindItem, FindSection } from '@/data/backend'
import { dataOf } from '@/data/result'
import { getFindBanners, getFindData, OWN_BANNERS } from '@/services/discover'
import { useLoaded } from '@/ui'

const SECTIONS = ['laoshi', 'activity', 'video', 'kaoji'] as const
type SectionName = (typeof SECTIONS)[number]
type Sections = {
  laoshi?: FindSection<FindGroup>
  activity?: FindSection<FindItem>
  video?: FindSection<FindGroup>
  kaoji?: FindSection<FindItem>
}

/** Banners and sections as the staff have set them. */
export function useFind() {
  const bannerList = shallowRef<FindBanner[]>()
  const tabbar_type = ref<SectionName>()
  const refreshLocalBanner = () => (bannerList.value = OWN_BANNERS)

  async function loadBanners() {
    const { data } = await getFindBanners()
    if (data) bannerList.value = data
    else refreshLocalBanner()
  }
  const sections = useLoaded(async (): Promise<Sections> => {
    const data = dataOf(await getFindData())
    const { laoshi_plus_info: laoshi, activity_info: activity, video_info: video, kaoji_info: kaoji } = data
    const found = { laoshi, activity, video, kaoji }
    tabbar_type.value = data.show_type || SECTIONS.find((name) => found[name])
    return found
  })
  const tabs = computed(() =>
    SECTIONS.flatMap((name): [SectionName, string][] => {
      const { title } = sections.content.value?.[name] ?? {}
      return title ? [[name, title]] : []
    }),
  )

  /** Side by side: what shows first shall not wait for the other. */
  const load = () => Promise.all([loadBanners(), sections.load()])
  return {
    bannerList,
    sections: sections.content,
    busy: sections.busy,
    failed: sections.failed,
    tabbar_type,
    tabs,
    refreshLocalBanner,
    load,
  }
}
