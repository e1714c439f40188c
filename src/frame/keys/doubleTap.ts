/**
 * The second tap of a double one. It lands on whatever has taken the place of the button that was meant, so buttons that
 * book money at once leave it out.
 */
export const isSecondTap = ({ detail }: MouseEvent): boolean => detail > 1

/** Where the tapped button is gone, as with an answered question, nobody has meant what now lies there. */
export function startDoubleTaps(): void {
  let tapped: EventTarget | null = null
  addEventListener(
    'click',
    (tap) => {
      if (!isSecondTap(tap)) tapped = tap.target
      else if (tapped instanceof Node && !tapped.isConnected) {
        tap.preventDefault()
        tap.stopImmediatePropagation()
      }
    },
    { capture: true },
  )
}
