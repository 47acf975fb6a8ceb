export const UNITS = ['piece', 'cup', 'katori', 'plate', 'serving_spoon', 'glass', 'bowl'] as const
export type Unit = (typeof UNITS)[number]

export const unitLabel = (unit: string): string => (unit === 'serving_spoon' ? 'serving spoon' : unit)

/** One dish. A figure that nobody has checked yet is null, and its dish then has none. */
export type DishRow = {
  id: string
  name: string
  /** Its energy hangs on how much oil or ghee went in. */
  oily: boolean
  /** What it is counted in, the usual unit first, with the energy of one. */
  units: { unit: Unit; kcalLow: number | null; kcalHigh: number | null }[]
  /** What one more or less oily than usual adds; only oily dishes have it. */
  oil: { veryLittle: number | null; aLot: number | null } | null
}

/** A dish that the table lacks. */
export const OTHER_ID = 'other'

/** Whether a dish has a figure in any of its units. */
export const hasFigure = (row: DishRow | null): boolean => !!row?.units.some(({ kcalLow }) => kcalLow !== null)

/** Kept with each saved dish, so that its figures can be told from later ones. */
export const TABLE_VERSION = '0-unfilled'

const counted = (units: Unit[]) => units.map((unit) => ({ unit, kcalLow: null, kcalHigh: null }))

const plain = (id: string, name: string, ...units: Unit[]): DishRow => ({
  id,
  name,
  oily: false,
  units: counted(units),
  oil: null,
})

const oily = (id: string, name: string, ...units: Unit[]): DishRow => ({
  id,
  name,
  oily: true,
  units: counted(units),
  oil: { veryLittle: null, aLot: null },
})

export const PK_DISHES: DishRow[] = [
  plain('roti', 'Roti (chapati, phulka)', 'piece'),
  oily('roti_ghee', 'Roti with ghee (ghee wali roti)', 'piece'),
  oily('paratha', 'Plain paratha', 'piece'),
  oily('aloo_paratha', 'Aloo paratha', 'piece'),
  oily('naan', 'Naan', 'piece'),
  oily('puri', 'Puri', 'piece'),
  plain('plain_rice', 'Plain rice (chawal)', 'cup', 'plate'),
  oily('chicken_biryani', 'Chicken biryani', 'plate', 'cup'),
  oily('beef_biryani', 'Beef biryani', 'plate', 'cup'),
  oily('yakhni_pulao', 'Yakhni pulao', 'plate', 'cup'),
  oily('zarda', 'Zarda (sweet rice)', 'katori', 'plate'),
  oily('khichdi', 'Khichdi', 'katori', 'plate'),
  oily('daal_masoor', 'Daal masoor (red lentils)', 'katori', 'cup'),
  oily('daal_chana', 'Daal chana', 'katori', 'cup'),
  oily('daal_mash', 'Daal mash', 'katori', 'cup'),
  oily('daal_moong', 'Daal moong', 'katori', 'cup'),
  oily('daal_fry', 'Mixed daal with tarka', 'katori', 'cup'),
  oily('chana_masala', 'Chana masala (chole)', 'katori', 'cup'),
  oily('lobia', 'Lobia', 'katori', 'cup'),
  oily('rajma', 'Rajma', 'katori', 'cup'),
  oily('aloo_gobi', 'Aloo gobi', 'katori', 'cup'),
  oily('aloo_matar', 'Aloo matar', 'katori', 'cup'),
  oily('bhindi', 'Bhindi (okra)', 'katori', 'cup'),
  oily('palak_saag', 'Palak, saag', 'katori', 'cup'),
  oily('baingan_bharta', 'Baingan bharta', 'katori', 'cup'),
  oily('kadhi_pakora', 'Kadhi pakora', 'katori', 'cup'),
  oily('chicken_karahi', 'Chicken karahi', 'serving_spoon', 'katori', 'piece'),
  oily('chicken_salan', 'Chicken salan (curry)', 'serving_spoon', 'katori', 'piece'),
  oily('chicken_korma', 'Chicken korma', 'serving_spoon', 'katori', 'piece'),
  oily('mutton_karahi', 'Mutton karahi', 'serving_spoon', 'katori', 'piece'),
  oily('beef_salan', 'Beef salan (gosht)', 'serving_spoon', 'katori', 'piece'),
  oily('nihari', 'Nihari', 'katori', 'bowl'),
  oily('haleem', 'Haleem', 'katori', 'bowl'),
  oily('paya', 'Paya', 'katori', 'bowl'),
  oily('keema', 'Keema', 'serving_spoon', 'katori'),
  oily('kofta_curry', 'Kofta curry', 'piece', 'katori'),
  plain('seekh_kabab', 'Seekh kabab', 'piece'),
  oily('chapli_kabab', 'Chapli kabab', 'piece'),
  oily('shami_kabab', 'Shami kabab', 'piece'),
  plain('chicken_tikka', 'Chicken tikka (boti)', 'piece'),
  oily('samosa', 'Samosa', 'piece'),
  oily('pakora', 'Pakora', 'piece', 'plate'),
  plain('chana_chaat', 'Chana chaat', 'bowl', 'plate'),
  plain('fruit_chaat', 'Fruit chaat', 'bowl', 'cup'),
  plain('dahi_bhalla', 'Dahi bhalla', 'piece', 'plate'),
  oily('halwa', 'Halwa (suji or atta)', 'katori'),
  oily('omelette', 'Omelette (anda)', 'piece'),
  plain('boiled_egg', 'Boiled egg (ubla anda)', 'piece'),
  plain('chai_milk_sugar', 'Chai with milk and sugar', 'cup'),
  plain('lassi_sweet', 'Sweet lassi', 'glass'),
  plain('lassi_salted', 'Salted lassi (namkeen)', 'glass'),
  plain('raita', 'Raita', 'katori', 'cup'),
  plain('plain_yoghurt', 'Plain yoghurt (dahi)', 'katori', 'cup'),
  plain('salad', 'Salad (cucumber, tomato, onion)', 'plate', 'bowl'),
  plain('gulab_jamun', 'Gulab jamun', 'piece'),
  plain('kheer', 'Kheer', 'katori', 'bowl'),
  plain('jalebi', 'Jalebi', 'piece'),
  oily('gajar_halwa', 'Gajar ka halwa', 'katori'),
  oily('shawarma', 'Chicken shawarma (roll)', 'piece'),
  oily('zinger_burger', 'Zinger or chicken burger', 'piece'),
]
