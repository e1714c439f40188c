/*
 * Checks the long list, the searched list and the table by what they draw and report. Since
 * nothing has a size here, `layOut` answers for positions from the order of the elements and a
 * scroll offset that the test sets, and `frame` waits until a drawing put off to the next frame is
 * in the document.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { h, nextTick, shallowRef } from 'vue'
import DataTable from './DataTable.vue'
import LongList from './LongList.vue'
import SearchedList from './SearchedList.vue'

const rowHeight = 50
const screenHeight = 500

/** happy-dom lays nothing out: rows of one height under each other, in a screen that is scrolled to `scrolled`. */
function layOut(columns = 1) {
  // Shared with the mock below: a test scrolls by writing to this object.
  const page = { scrolled: 0 }
  const topOf = (element: Element): number => {
    const siblings = [...(element.parentElement?.children ?? [])]
    const gap = siblings[0]?.hasAttribute('data-gap')
      ? parseFloat((siblings[0] as HTMLElement).style.height)
      : 0
    // A gap in front is a sibling but no entry. With three columns and a gap of 1000, the sibling
    // at index 5 has place 4, so it stands in the second line at 1050, less what is scrolled.
    const place = siblings.indexOf(element) - (gap ? 1 : 0)
    return gap + Math.floor(place / columns) * rowHeight - page.scrolled
  }
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    const isRow = this.classList.contains('row')
    const top = isRow ? topOf(this) : this.classList.contains('list') ? -page.scrolled : 0
    // Rows get the screen's height as well, which does no harm to `measure` in rowWindow.ts: it
    // takes line heights from the distance between tops.
    return { top, height: screenHeight, width: 400 } as DOMRect
  })
  return page
}

const frame = async () => {
  // Frame callbacks run in the order they were requested, so one that was already waiting has run
  // before this resolves; the tick then lets Vue draw its changes.
  await new Promise(requestAnimationFrame)
  await nextTick()
}

afterEach(() => vi.restoreAllMocks())

it.each([1, 3])('draws only what is in sight of 20,000 entries, %i in a line', async (columns) => {
  const page = layOut(columns)
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(private readonly call: () => void) {}
      /**
       * Reports at once, within the call. `follow` in rowWindow.ts sets its scroller before
       * observing it, so the `follow` that this report sets off finds nothing new and ends.
       */
      observe = () => this.call()
      disconnect() {}
    },
  )
  const items = shallowRef(Array.from({ length: 20_000 }, (_, number) => number))
  const wrapper = mount(
    () =>
      h('div', { style: 'overflow-y: auto' }, [
        h(
          LongList<number>,
          { items: items.value, class: 'list' },
          { default: ({ item }: { item: number }) => h('p', { class: 'row' }, item) },
        ),
      ]),
    { attachTo: document.body },
  )
  const rows = () => wrapper.findAll('.row').map((row) => Number(row.text()))
  const scrollTo = async (height: number) => {
    // Has to change before the event, whose handler reads positions straight away.
    page.scrolled = height
    await wrapper.trigger('scroll')
    await frame()
  }
  await frame()
  expect(rows()[0]).toBe(0)

  const inSight = (10_000 * rowHeight) / columns
  await scrollTo(inSight)
  expect(rows()).toContain(10_000)
  // Ten lines of 50 fill the screen of 500, so the entry nine lines further down is still in
  // sight: 10,009 with one column, 10,027 with three.
  expect(rows()).toContain(10_000 + 9 * columns)
  // The reserve of 600 above and below adds some 24 lines to the ten in sight, well under 60.
  expect(rows().length).toBeLessThan(60 * columns)

  await scrollTo((20_000 / columns) * rowHeight - screenHeight)
  expect(rows().at(-1)).toBe(19_999)

  // The offset still belongs to the end of the old list, far below three entries, which must show
  // all the same.
  items.value = [7, 8, 9]
  await frame()
  expect(rows()).toEqual([7, 8, 9])
  wrapper.unmount()
  // `restoreAllMocks` doesn't take back stubbed globals.
  vi.unstubAllGlobals()
})

it('narrows a list to what is typed, and to changed records', async () => {
  const customers = shallowRef([{ name: 'Fatima Sheikh' }, { name: 'Thomas Kurian' }])
  const text = shallowRef('')
  const wrapper = mount(() =>
    h(
      SearchedList<{ name: string }>,
      {
        items: customers.value,
        textOf: ({ name }: { name: string }) => name,
        modelValue: text.value,
        'onUpdate:modelValue': (typed: string) => (text.value = typed),
      },
      { default: ({ item }: { item: { name: string } }) => h('p', item.name) },
    ),
  )
  const names = () => wrapper.findAll('.rows p').map((row) => row.text())
  await wrapper.find('input').setValue('SHEIKH')
  expect(names()).toEqual(['Fatima Sheikh'])
  // A `shallowRef` notices only a new array, not a change within the old one.
  customers.value = [customers.value[0]!, { name: 'Thomas Sheikh' }]
  await nextTick()
  expect(names()).toEqual(['Fatima Sheikh', 'Thomas Sheikh'])
  await wrapper.find('input').setValue('x')
  expect(wrapper.text()).toContain('Nothing matches')
})

it('shows a table with its figures, its order and its sums', async () => {
  const picked = vi.fn()
  const sorted = vi.fn()
  const rows = [
    { name: 'Tea', total: 1234.5 },
    { name: 'Rice', total: 7 },
  ]
  const wrapper = mount(DataTable<(typeof rows)[number]>, {
    props: {
      rows,
      columns: [
        { key: 'name', title: 'Item', value: ({ name }) => name, sortable: true, sum: '2 items' },
        { key: 'total', title: 'Total', value: ({ total }) => total, kind: 'money', sum: 1241.5 },
      ],
      sort: { key: 'name', isDescending: false },
      'onUpdate:sort': sorted,
      onPick: picked,
    },
  })
  const texts = (selector: string) => wrapper.findAll(selector).map((cell) => cell.text())
  // Tea stays before Rice although the order says ascending by name: rows are drawn as they are
  // given.
  expect(texts('tbody td')).toEqual(['Tea', '1,234.50', 'Rice', '7.00'])
  expect(texts('tfoot td')).toEqual(['2 items', '1,241.50'])
  expect(wrapper.find('th').attributes('aria-sort')).toBe('ascending')
  await wrapper.find('th button').trigger('click')
  expect(sorted).toHaveBeenCalledWith({ key: 'name', isDescending: true })
  await wrapper.findAll('tbody tr')[1]!.trigger('click')
  expect(picked).toHaveBeenCalledWith(rows[1])
})

it('chooses with Enter what the search leaves, once nothing else is left', async () => {
  const chosen: object[] = []
  const items = ['Anu Rao', 'Anu Das', 'Ravi Das'].map((name) => ({ name }))
  // The handler below stands in for a parent that hands the typed text back; it uses `list`, so it
  // can run only after `mount` has returned.
  const list = mount(SearchedList<{ name: string }>, {
    props: {
      items,
      textOf: ({ name }) => name,
      modelValue: '',
      'onUpdate:modelValue': (modelValue: string) => list.setProps({ modelValue }),
      onChoose: (item: object) => chosen.push(item),
    },
  })
  // These leave three, two, one and no entries; only "anu d" leaves exactly one, Anu Das.
  for (const text of ['', 'anu', 'anu d', 'nobody']) {
    await list.get('input').setValue(text)
    await list.get('input').trigger('keydown.enter')
  }
  expect(chosen).toEqual([items[1]])
})
