import { computed, nextTick, onBeforeUnmount, onMounted, proxyRefs, ref, watch, type ShallowRef } from 'vue'
import { createDrawingTurns } from './drawingTurns'

/** So many fill every screen, whatever they are. */
export const isLong = (entries: readonly unknown[]): boolean => entries.length > 60

/** Drawn before anything is measured: as many as most screens hold. Larger ones are filled a frame later. */
const firstDrawn = 24
/** What lies this near to the visible part is drawn, too; new rows are drawn when half of it is used up. */
const reserve = 600

const isScroller = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowY)

function scrollerOf(element: Element): Element {
  let scroller = element
  while (scroller.parentElement && !isScroller(scroller)) scroller = scroller.parentElement
  return scroller
}

/** A device that draws the top of a list in this time draws all that is in sight before anybody presses another key. */
const quickly = 2
/** Somebody who types fast takes less. */
const betweenKeys = 150

/** Gives back what calls it off. */
export function afterPaint(work: () => void, pause = 0): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const frame = requestAnimationFrame(() => (timer = setTimeout(work, pause)))
  return () => {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
  }
}

/**
 * Which of a long list's entries are drawn: those in sight and some around them. `list` is the element that holds them,
 * one child an entry; children marked `data-gap` stand for the rest, `before` and `after` are their heights. Entries
 * may stand side by side and differ in height.
 *
 * What happens in which order; each child has `v-memo="[stamp(index)]"`, with which it can wait:
 * 1. The list opens: the first entries are drawn, and nothing is measured yet.
 * 2. A frame later (`resized`, `fit`): their heights are known, and the place is filled.
 * 3. After a pause (`drawRestLater`): so are the rows around it, for whoever scrolls.
 * 4. Somebody scrolls (`scrolled`): all that waits is drawn at once, and new rows when half of those around are used up.
 * 5. A search changes the entries (`drawInSight`): the top of the screen is drawn with the key press,
 * 6. the rest in sight with the next frame, or on a slow device between two key presses,
 * 7. and the rows around when no other key follows (3).
 * 8. The place gets another size, or another element scrolls (`follow`): as from 2.
 */
export function useRowWindow<Entry>(
  list: Readonly<ShallowRef<HTMLElement | null>>,
  entries: () => readonly Entry[],
) {
  const count = () => entries().length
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
  let lowest = 0
  /** From the top of the list's place to the end of the window, and how far it is scrolled. */
  let room = 0
  let above = 0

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
    lowest = Math.min(...heights.subarray(firstLine, firstLine + lines))
  }

  function draw(around = reserve): void {
    if (!list.value || !scroller || !usual) return
    const lines = Math.ceil(count() / columns)
    const { top, height } = scroller.getBoundingClientRect()
    room = innerHeight - top
    above = scroller === list.value ? scroller.scrollTop : top - list.value.getBoundingClientRect().top
    // After a search that leaves little, the list is still scrolled to where it was.
    const from = Math.min(above, heightBetween(0, lines) - height)
    const linesAround = (distance: number) => [
      lineAt(from - distance),
      Math.min(lineAt(from + height + distance) + 1, lines),
    ]
    const [firstNeeded, lastNeeded] = linesAround(around / 2) as [number, number]
    const isAligned = start.value % columns === 0
    const isDrawn =
      start.value <= firstNeeded * columns && end.value >= Math.min(lastNeeded * columns, count())
    const hasGaps = after.value > 0 || end.value >= count()
    if (isAligned && isDrawn && hasGaps) return

    show(...(linesAround(around) as [number, number]))
  }

  function show(first: number, last: number): void {
    start.value = first * columns
    end.value = last * columns
    before.value = heightBetween(0, first) - space
    after.value = heightBetween(last, Math.ceil(count() / columns)) - space
  }

  /** Once a frame, when the page has been laid out anyway: after a key press or a step of scrolling nobody waits for it. */
  let fitting = 0
  function fit(around: number): void {
    cancelAnimationFrame(fitting)
    fitting = requestAnimationFrame(() => {
      measure()
      draw(around)
    })
  }
  const turns = createDrawingTurns(() => fit(reserve))
  function scrolled(): void {
    stopWaiting()
    turns.drawAll()
    draw()
  }
  /** A list that has just opened may be the answer to a first letter: it fills its place, the rest can wait. */
  const resized = new ResizeObserver(() => {
    follow()
    if (turns.isWaiting()) return
    fit(0)
    turns.drawRestLater()
  })
  /** On a low screen, as when a phone's keyboard opens, another element scrolls. */
  function follow(): void {
    const current = list.value ? scrollerOf(list.value) : scroller
    if (current === scroller) return
    if (scroller) resized.unobserve(scroller)
    scroller?.removeEventListener('scroll', scrolled)
    scroller = current
    scroller!.addEventListener('scroll', scrolled, { passive: true })
    resized.observe(scroller!)
  }
  onMounted(() => {
    follow()
    resized.observe(list.value!)
  })
  onBeforeUnmount(() => {
    scroller?.removeEventListener('scroll', scrolled)
    resized.disconnect()
    turns.stop()
    stopWaiting()
    cancelAnimationFrame(fitting)
  })

  let stopWaiting = () => {}

  /**
   * After a search. The top of the screen, where the eye is, answers the key press. The rest follows with the next frame;
   * on a slow device, which takes several frames for it, once no other key is pressed.
   */
  function drawInSight(countBefore: number): void {
    if (!usual) return
    stopWaiting()
    const drawnBefore = Math.ceil(Math.min(end.value, countBefore) / columns)
    const lines = Math.ceil(count() / columns)
    /** Enough for the whole screen, however low its lines are. */
    const inSight = Math.ceil(room / lowest) + (above > 0 ? 1 : 0)
    const first = Math.max(Math.min(lineAt(above), lines - inSight), 0)
    const drawLines = (from: number, to: number) => {
      turns.drawFirst(from * columns, to * columns)
      show(Math.min(Math.floor(start.value / columns), first), Math.min(Math.max(drawnBefore, to), lines))
    }
    const answer = first + Math.max(Math.floor(inSight / 4), 1)
    const began = performance.now()
    drawLines(first, answer)
    void nextTick(() => {
      const isQuick = performance.now() - began < quickly
      stopWaiting = afterPaint(() => drawLines(answer, first + inSight), isQuick ? 0 : betweenKeys)
    })
  }

  watch([entries, count], (_now, [, countBefore]) => drawInSight(countBefore))

  return proxyRefs({
    start,
    entries: computed(() => entries().slice(start.value, end.value)),
    before,
    after,
    stamp: turns.stamp,
  })
}
