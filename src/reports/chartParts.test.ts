/*
 * Checks which values of a pie, bar or line chart are drawn, and that all of them remain readable.
 */
import { expect, it } from 'vitest'
import { chartParts } from './chartParts'
import type { Chart } from './shownReport'

const chartOf = (type: Chart['type'], values: number[]) =>
  chartParts({
    type,
    values,
    partTitle: '',
    valueTitle: '',
    labels: values.map((_, place) => `Part ${place}`),
  })
const drawnValues = (type: Chart['type'], values: number[]) =>
  chartOf(type, values).drawn.map(({ value }) => value)

it('draws as many parts as can be told apart, and lists them all', () => {
  expect(drawnValues('pie', [8, 1, 2, 3, 4, 5, 6, 7])).toEqual([8, 1, 2, 3, 4, 5, 6, 7])
  // Nine parts are one too many for a pie: the seven largest keep their order, and 1 and 2 are
  // drawn last as one part of 3.
  expect(drawnValues('pie', [9, 1, 2, 3, 4, 5, 6, 7, 8])).toEqual([9, 3, 4, 5, 6, 7, 8, 3])
  expect(drawnValues('pie', [9, -4, 0, 1])).toEqual([9, 1])
  expect(chartOf('pie', [9, 1, 2, 3, 4, 5, 6, 7, 8]).drawn.at(-1)!.label).toBe('Others')
  const many = Array.from({ length: 500 }, (_, value) => value)
  // Bars keep the 30 largest, 470 to 499, with no part for the others.
  expect(drawnValues('bar', many)).toEqual(many.slice(-30))
  expect(drawnValues('line', many)).toEqual(many)
  expect(chartOf('bar', many).read).toHaveLength(500)
})
