import type { ItemInfo } from '@/documents/item'

/** What a kind of shop sells. The generator turns it into items, stock and past trade. */
export interface Catalogue {
  company: string
  manufacturers: string[]
  racks: string[]
  categories: Category[]
}

export interface Category {
  name: string
  description?: string
  hsn: string
  /** GST percent, included in the prices; fuel carries none. */
  gst: 0 | 5 | 12 | 18
  /** Name to selling price in rupees. */
  items: Record<string, number>
  /** What all its items have in common besides. */
  info?: Partial<ItemInfo>
  /** Litres for fuel, plates for dishes; pieces by default. */
  unit?: string
  /** Made on demand, or a service: never runs out. */
  unlimited?: boolean
}
