/** A place in which this browser keeps something over a reload, as JSON. */
export const remembered = <Value>(place: string) => ({
  read: (): Value | undefined => JSON.parse(localStorage.getItem(place) ?? 'null') ?? undefined,
  write(text: string | undefined): void {
    if (text) localStorage.setItem(place, text)
    else localStorage.removeItem(place)
  },
})
