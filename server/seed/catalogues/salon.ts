/*
 * Describes a salon's treatments and the products on its shelves. The treatments share their tax,
 * code and unlimited supply through `care`, while the products state their own and can run out.
 */
import type { Catalogue } from './catalogue'

/**
 * Each treatment category spreads this first and then adds its name and items, so a field written
 * after the spread would win. Unlike `service` in the other catalogues, it sets no `ItemType`.
 */
const care = { hsn: '999721', gst: 18, info: { issellable: true }, unlimited: true } as const

export const salon: Catalogue = {
  company: 'Main salon',
  manufacturers: ['House', 'Lotus Care', 'Nilgiri Herbals'],
  racks: ['Chairs', 'Shop window'],
  categories: [
    {
      ...care,
      name: 'Hair',
      items: {
        'Hair treatment': 1650,
        Haircut: 450,
        'Haircut, children': 250,
        'Hair colour, global, with gloss': 2950,
        'Hair spa': 1180,
        Highlights: 3540,
        'Blow dry': 590,
      },
    },
    {
      ...care,
      name: 'Skin',
      items: { Facial: 1416, 'Clean-up': 826, Threading: 118, 'Waxing, arms and legs': 944 },
    },
    { ...care, name: 'Hands and feet', items: { Manicure: 708, Pedicure: 885, 'Nail art': 590 } },
    { ...care, name: 'Make-up', items: { 'Bridal make-up': 14750, 'Party make-up': 3540 } },
    {
      name: 'Products',
      hsn: '3305',
      gst: 18,
      items: {
        'Shampoo 250 ml': 420,
        'Conditioner 250 ml': 460,
        'Hair serum 100 ml': 590,
        'Face cream 50 g': 640,
        'Nail polish': 180,
      },
    },
  ],
}
