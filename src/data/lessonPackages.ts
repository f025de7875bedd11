/** Lessons sold together, each at `unitCost` yuan; `discount` goes into the order. */
export interface Package {
  count: number
  unitCost: number
  discount: number
}

type Offer = [count: number, factor: number, discount?: number]

/** By the price of a single lesson; everything else is sold like `others`. */
// prettier-ignore
const LESSON_PACKAGES: Record<string, Offer[]> = {
  80: [[1, 1], [10, 0.8725], [20, 0.8301], [40, 0.79]],
  95: [[1, 1], [10, 0.8706], [20, 0.83], [40, 0.78868431052, 0.78868431]],
  115: [[1, 1], [10, 0.8679], [20, 0.8296], [40, 0.7931]],
  130: [[10, 1], [20, 0.961539], [40, 0.884616]],
  155: [[1, 1], [10, 0.8755], [20, 0.831291], [40, 0.7963]],
  220: [[1, 1], [5, 0.9072727272727273], [8, 0.907955545], [12, 0.908333333333334]],
  others: [[1, 1], [10, 0.8696], [20, 0.8308], [40, 0.7914]],
}

/** What a course offers; app and pay service both go by it. */
export function packagesOf({
  coursePrice,
  customPrice = [],
}: {
  coursePrice: string | number
  customPrice?: { price: number; count: number }[]
}): Package[] {
  if (customPrice.length)
    return customPrice.map(({ price, count }) => ({
      count: Number(count),
      // rounded up to 4 places; dividing before that would be wrong for one price in 200
      unitCost: Math.ceil((price * 10_000) / count) / 10_000,
      discount: 1,
    }))
  const fee = Number(coursePrice)
  const offers = LESSON_PACKAGES[fee] ?? LESSON_PACKAGES.others!
  return offers.map(([count, factor, discount = factor]) => ({ count, unitCost: fee * factor, discount }))
}

/** Whole yuan: what is shown and what is charged. */
export const priceOf = ({ unitCost, count }: Package) => Math.round(unitCost * count)
