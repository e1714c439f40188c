import type { Chart } from './shownReport'

export interface ChartPart {
  label: string
  value: number
  /** Of the eight colours of charts, or none where the part is not drawn by itself. */
  colour?: number
}

/** More parts could not be told apart. */
const largest = { pie: 7, bar: 30, line: Infinity }

export const chartColours = 8

/** All parts for reading, and those that are drawn: where there are too many, the largest, and in a pie the others together. */
export function chartParts({ type, labels, values }: Chart): { read: ChartPart[]; drawn: ChartPart[] } {
  const parts: ChartPart[] = labels.map((label, place) => ({ label, value: values[place]! }))
  const limit = largest[type]
  // Nothing below zero can be a part of a whole.
  const drawable = type === 'pie' ? parts.filter(({ value }) => value > 0) : parts
  const rank = new Set(drawable.toSorted((one, other) => other.value - one.value).slice(0, limit))
  const isWhole = drawable.length <= limit + 1
  let colour = 0
  for (const part of drawable)
    if (isWhole || rank.has(part)) part.colour = type === 'pie' ? colour++ % chartColours : 0
  const drawn = parts.filter((part) => part.colour !== undefined)
  if (type === 'pie' && !isWhole) {
    const value = drawable.filter((part) => !drawn.includes(part)).reduce((sum, part) => sum + part.value, 0)
    drawn.push({ label: 'Others', value, colour: chartColours - 1 })
  }
  return { read: parts, drawn }
}
