import type { Component } from 'vue'
import { APP_NAME } from '@/data/config'
import type { PageTable } from '@/phone'
import { ROUTES, TABS } from './routes'

type Load = () => Promise<{ default: Component }>

const built = import.meta.glob<{ default: Component }>([
  '/src/pages/**/[a-z]*.vue', // components of a page begin with a capital
  '/src/components/ActionSheetModel/*.vue',
])

/** A route whose page does not exist yet leads to one page that says so. */
const page = (route: string): Load => built[`/src/${route}.vue`] ?? (() => import('@/ui/ComingSoon.vue'))

export const pageTable: PageTable = {
  defaultTitle: APP_NAME,
  routes: ROUTES.map(([route, title, marks]) => ({ route, title, marks, page: page(route) })),
  tabs: TABS.map(({ icon, ...tab }) => ({
    ...tab,
    icon: `/static/musician/${icon}.png`,
    selectedIcon: `/static/musician/${icon}_c.png`,
  })),
}
