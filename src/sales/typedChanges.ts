/** What was typed into a line since it was opened. */
export const changesOf = <Line extends object>(line: Line, before: Line): Partial<Line> =>
  Object.fromEntries(
    Object.entries(line).filter(([name, value]) => value !== before[name as keyof Line]),
  ) as Partial<Line>
