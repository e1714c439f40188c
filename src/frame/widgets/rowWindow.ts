import { computed, onBeforeUnmount, onMounted, ref, watch, type ShallowRef } from 'vue'

/** Drawn before anything is measured: more than a screen holds. */
const firstDrawn = 40
/** What lies this near to the visible part is drawn, too; new rows are drawn when half of it is used up. */
const reserve = 600

const isScroller = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowY)

function scrollerOf(element: Element): Element {
  let scroller = element
  while (scroller.parentElement && !isScroller(scroller)) scroller = scroller.parentElement
  return scroller
}

/**
 * Which of a long list's entries are drawn: those in sight and some around them. `list` is the element that holds them,
 * one child an entry; children marked `data-gap` stand for the rest, `before` and `after` are their heights. Entries
 * may stand side by side and differ in height.
 */
export function useRowWindow(list: Readonly<ShallowRef<HTMLElement | null>>, count: () => number) {
  const start = ref(0)
  const end = ref(firstDrawn)
  const before = ref(0)
  const after = ref(0)

  let scroller: Element | undefined
  let width = 0
  let columns = 1
  let space = 0
  /** Of each line, with the space below it; 0 until it has been drawn. */
  let heights = new Float32Array()
  let usual = 0

  const heightOf = (line: number) => heights[line] || usual
  const heightBetween = (from: number, to: number) => {
    let height = 0
    for (let line = from; line < to; line++) height += heightOf(line)
    return height
  }
  function lineAt(height: number): number {
    let line = 0
    for (let left = height - heightOf(0); left > 0; left -= heightOf(line)) line++
    return line
  }

  /** Learns from the entries that are drawn how high lines are and how many entries stand in one. */
  function measure(): void {
    if (!list.value) return
    const drawn = [...list.value.children].filter((child) => !child.hasAttribute('data-gap'))
    const tops = drawn.map((child) => child.getBoundingClientRect().top)
    const inFirstLine = tops.findIndex((top) => top !== tops[0])
    if (inFirstLine < 1) return
    const newWidth = list.value.getBoundingClientRect().width
    if (inFirstLine !== columns || newWidth !== width || heights.length !== count()) {
      columns = inFirstLine
      width = newWidth
      space = parseFloat(getComputedStyle(list.value).rowGap) || 0
      heights = new Float32Array(count())
    }
    const firstLine = Math.floor(start.value / columns)
    const lines = Math.floor((tops.length - 1) / columns)
    for (let line = 0; line < lines; line++)
      heights[firstLine + line] = tops[(line + 1) * columns]! - tops[line * columns]!
    usual = (tops[lines * columns]! - tops[0]!) / lines
  }

  function draw(): void {
    if (!list.value || !scroller || !usual) return
    const lines = Math.ceil(count() / columns)
    const { top, height } = scroller.getBoundingClientRect()
    const above = scroller === list.value ? scroller.scrollTop : top - list.value.getBoundingClientRect().top
    // After a search that leaves little, the list is still scrolled to where it was.
    const from = Math.min(above, heightBetween(0, lines) - height)
    const linesAround = (distance: number) => [
      lineAt(from - distance),
      Math.min(lineAt(from + height + distance) + 1, lines),
    ]
    const [firstNeeded, lastNeeded] = linesAround(reserve / 2) as [number, number]
    const isAligned = start.value % columns === 0
    const isDrawn =
      start.value <= firstNeeded * columns && end.value >= Math.min(lastNeeded * columns, count())
    if (isAligned && isDrawn) return

    show(...(linesAround(reserve) as [number, number]))
  }

  function show(first: number, last: number): void {
    start.value = first * columns
    end.value = last * columns
    before.value = heightBetween(0, first) - space
    after.value = heightBetween(last, Math.ceil(count() / columns)) - space
  }

  /** Once a frame, when the page has been laid out anyway: after a key press or a step of scrolling nobody waits for it. */
  let fitting = 0
  function fit(): void {
    cancelAnimationFrame(fitting)
    fitting = requestAnimationFrame(() => {
      measure()
      draw()
    })
  }
  const resized = new ResizeObserver(fit)
  onMounted(() => {
    scroller = scrollerOf(list.value!)
    scroller.addEventListener('scroll', draw, { passive: true })
    resized.observe(scroller)
    resized.observe(list.value!)
  })
  onBeforeUnmount(() => {
    scroller?.removeEventListener('scroll', draw)
    resized.disconnect()
    cancelAnimationFrame(fitting)
  })

  watch(count, (entries) => {
    const drawnLines = Math.max(end.value - start.value, firstDrawn) / columns
    const lines = Math.ceil(entries / columns)
    const first = Math.max(Math.min(start.value / columns, lines - drawnLines), 0)
    if (usual) show(Math.floor(first), Math.min(Math.ceil(first + drawnLines), lines))
  })

  return {
    start,
    end: computed(() => Math.min(end.value, count())),
    before,
    after,
  }
}
