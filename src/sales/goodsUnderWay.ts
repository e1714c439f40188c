import { showPassingNotice } from '@/frame/dialogs/passingNotice'

/** One tap on goods whose answer has not come yet. */
export interface TappedGoods {
  name: string
  /** Long enough for people to look for it. */
  isLate: boolean
}

/** On a good line the answer is here before anybody looks, and a grey line would only flicker. */
const patience = 100

/** One after the other, since the last that came onto a bill. */
let lost: string[] = []

/** `underWay` lies beside the mirror of the bill, so that every screen that shows the one shows the other. */
export async function noteGoods(
  underWay: TappedGoods[],
  name: string,
  answer: Promise<boolean>,
): Promise<boolean> {
  underWay.push({ name, isLate: false })
  const goods = underWay.at(-1)!
  const timer = setTimeout(() => (goods.isLate = true), patience)
  try {
    const isAdded = await answer
    lost = isAdded ? [] : [...lost, name]
    if (!isAdded) showPassingNotice(`Not added: ${lost.join(', ')}`, { isWarning: true })
    return isAdded
  } finally {
    clearTimeout(timer)
    const place = underWay.indexOf(goods)
    if (place >= 0) underWay.splice(place, 1)
  }
}

/** As the bill will show them: one line for each kind of goods. */
export function linesUnderWay(underWay: readonly TappedGoods[]): { name: string; quantity: number }[] {
  const names = underWay.map(({ name }) => name)
  return [...new Set(names)].map((name) => ({
    name,
    quantity: names.filter((other) => other === name).length,
  }))
}
