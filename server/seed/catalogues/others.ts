/*
 * Describes what lodges, fuel stations and offices sell, as plain data with prices in rupees.
 * Categories that sell work or nights spread no stock figures: they share `service` as their
 * `info` and are `unlimited`. Goods such as the minibar leave both out and so count as pieces that
 * can run out.
 */
import type { Catalogue } from './catalogue'

/**
 * `as const` keeps `'Normal'` a literal type instead of widening it to `string`.
 */
const service = { ItemType: 'Normal', issellable: true } as const

export const lodging: Catalogue = {
  company: 'Main lodge',
  manufacturers: ['House'],
  racks: ['Reception', 'Store room'],
  categories: [
    {
      name: 'Rooms',
      hsn: '996311',
      gst: 12,
      info: service,
      unlimited: true,
      items: {
        'Single room, night': 1200,
        'Double room, night': 1800,
        'Family room, night': 2600,
        'Extra bed': 400,
      },
    },
    {
      name: 'Services',
      hsn: '999799',
      gst: 18,
      info: service,
      unlimited: true,
      items: {
        'Laundry, piece': 40,
        'Airport transfer': 950,
        'Late check-out': 500,
        'Conference room, hour': 800,
      },
    },
    {
      name: 'Minibar',
      hsn: '2202',
      gst: 18,
      items: {
        'Mineral water 1 l': 30,
        'Cola 300 ml': 60,
        'Potato chips 50 g': 40,
        'Chocolate bar': 60,
        'Toothbrush kit': 50,
      },
    },
  ],
}

/**
 * Fuel and lubricants have the same `hsn` but 0 and 18 percent GST, so the rate can't be derived
 * from the code. Fuel is also the one category here with a `unit`, litres.
 */
export const petrolbunk: Catalogue = {
  company: 'Main fuel station',
  manufacturers: ['Bharat Lubes', 'Road Star'],
  racks: ['Forecourt', 'Shop'],
  categories: [
    {
      name: 'Fuel',
      hsn: '2710',
      gst: 0,
      unit: 'l',
      unlimited: true,
      items: { Petrol: 102.86, Diesel: 88.94, 'Premium petrol': 109.42 },
    },
    {
      name: 'Lubricants',
      hsn: '2710',
      gst: 18,
      items: {
        'Engine oil 1 l': 425,
        'Engine oil 4 l': 1640,
        'Two-wheeler oil 1 l': 365,
        'Gear oil 1 l': 390,
        'Brake fluid 500 ml': 210,
        'Coolant 1 l': 285,
      },
    },
    {
      name: 'Car care',
      hsn: '3405',
      gst: 18,
      items: {
        'Windscreen washer 500 ml': 95,
        'Car polish 200 g': 240,
        'Microfibre cloth': 120,
        'Air freshener': 180,
        'Wiper blade': 320,
      },
    },
  ],
}

/**
 * Racks and manufacturers are filled in although nothing here is kept in stock.
 */
export const crm: Catalogue = {
  company: 'Main office',
  manufacturers: ['House'],
  racks: ['Office'],
  categories: [
    {
      name: 'Services',
      hsn: '998313',
      gst: 18,
      info: service,
      unlimited: true,
      items: { 'Consultation, hour': 1500, 'Yearly service plan': 6000, 'Home visit': 800 },
    },
  ],
}
