/**
 * The second tap of a double one. It lands on whatever has taken the place of the button that was meant, so buttons that
 * book money at once leave it out.
 */
export const isSecondTap = ({ detail }: MouseEvent): boolean => detail > 1

/** In milliseconds and pixels: a finger that is impatient comes back at once, to about the same place. */
const impatience = { pause: 350, distance: 30 }

/** Of touches, browsers count no double ones; before iOS 18.2 they don't even say that it was one. */
const isAgain = (tap: PointerEvent, before: PointerEvent): boolean =>
  isSecondTap(tap) ||
  ((tap.pointerType ?? 'touch') === 'touch' &&
    tap.timeStamp - before.timeStamp < impatience.pause &&
    Math.hypot(tap.clientX - before.clientX, tap.clientY - before.clientY) < impatience.distance)

const isBack = (on: EventTarget | null): boolean => on instanceof Element && !!on.closest('button.back')

/**
 * Where the tapped button is gone, as with an answered question, nobody has meant what now lies there. Only the way back
 * is one that people hurry along: every screen brings its own button for the next step.
 */
export function startDoubleTaps(): void {
  let before: { tap: PointerEvent; on: EventTarget | null } | undefined
  addEventListener(
    'click',
    (tap) => {
      const isMeant =
        !before ||
        !isAgain(tap, before.tap) ||
        !(before.on instanceof Node) ||
        before.on.isConnected ||
        (isBack(before.on) && isBack(tap.target))
      if (isMeant) before = { tap, on: tap.target }
      else {
        tap.preventDefault()
        tap.stopImmediatePropagation()
      }
    },
    { capture: true },
  )
}
