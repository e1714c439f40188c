/** Every unit an item can be counted in, with the number of base units in one of it. */
type UnitFactors = Record<string | number, { factor?: number; purchasePrice?: number } | undefined>

/** Quantity in `unit` × factor = quantity in the item's base unit. */
export const getFactor = (unit: number, baseUnit: number, unitsInfo: UnitFactors): number =>
  unit === baseUnit ? 1 : (unitsInfo[unit]?.factor ?? 1)

/** Quantity in unit A × factor = quantity in unit B. */
export const getFactorAB = (a: number, b: number, baseUnit: number, unitsInfo: UnitFactors): number =>
  getFactor(a, baseUnit, unitsInfo) / getFactor(b, baseUnit, unitsInfo)
