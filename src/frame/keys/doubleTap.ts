/**
 * The second tap of a double one. It lands on whatever has taken the place of the button that was meant, so buttons that
 * book money at once leave it out.
 */
export const isSecondTap = ({ detail }: MouseEvent): boolean => detail > 1
