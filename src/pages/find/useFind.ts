import { computed, ref, shallowRef } from 'vue'
import type { FindBanner, FindGroup, FindItem, FindSection } from '@/data/backend'
import { getFindBanners, getFindData, OWN_BANNERS } from '@/services/discover'

const SECTIONS = ['laoshi', 'activity', 'video', 'kaoji'] as const
export type SectionName = (typeof SECTIONS)[number]
type Sections = {
  laoshi?: FindSection<FindGroup>
  activity?: FindSection<FindItem>
  video?: FindSection<FindGroup>
  kaoji?: FindSection<FindItem>
}

/** Banners and sections as the staff have set them. */
export function useFind() {
  const bannerList = shallowRef<FindBanner[]>()
  const sections = shallowRef<Sections>({})
  const tabbar_type = ref<SectionName>()
  const tabs = computed(() =>
    SECTIONS.flatMap((name): [SectionName, string][] => {
      const { title } = sections.value[name] ?? {}
      return title ? [[name, title]] : []
    }),
  )
  const refreshLocalBanner = () => (bannerList.value = OWN_BANNERS)

  async function loadBanners() {
    const { data } = await getFindBanners()
    if (data) bannerList.value = data
    else refreshLocalBanner()
  }
  async function loadSections() {
    const { data } = await getFindData()
    if (!data) return
    const { laoshi_plus_info: laoshi, activity_info: activity, video_info: video, kaoji_info: kaoji } = data
    sections.value = { laoshi, activity, video, kaoji }
    tabbar_type.value = data.show_type || SECTIONS.find((name) => sections.value[name])
  }
  return { bannerList, sections, tabbar_type, tabs, refreshLocalBanner, loadBanners, loadSections }
}
