import { type Answer, type Call, type Context, Refusal } from '../http.ts'

// Stands in for the public food catalogue: its form of question and answer, over some foods of no maker's.

type Product = [
  name: string | null,
  brands: string | null,
  kcal: number | string | null,
  protein: number | null,
  carbs: number | null,
  fat: number | null,
  serving?: string,
  picture?: string,
]

const PRODUCTS: Product[] = [
  ['Rolled oats', 'Morning Mill', 372, 13.5, 58.7, 7, '40 g'],
  ['Oat milk', 'Morning Mill,Barista', 46, 1, 6.6, 1.5, '250 ml'],
  ['Oat and honey bar', 'Trail Pantry', 448, 8.1, 64, 17, '1 bar (40 g)'],
  ['Porridge with apple', 'Morning Mill', 380, 9.8, 66, 6.6, '1 sachet (36 g)'],
  ['Whole milk', 'Green Meadow', 64, 3.3, 4.7, 3.6, '200 ml'],
  ['Milk chocolate', 'Cocoa Lane', 535, 7.6, 56, 31, '25 g'],
  ['Buttermilk', 'Green Meadow', null, null, null, null, '250 ml'],
  ['Natural yoghurt', 'Green Meadow', 61, 3.5, 4.7, 3.3, '150 g'],
  ['Greek yoghurt', 'Hill Dairy', 97, 9, 3.8, 5, '170 g'],
  ['Strawberry yoghurt', 'Hill Dairy', 89, 4.1, 12.9, 2.4, '125 g'],
  ['Cheddar', 'Hill Dairy', 416, 25.4, 0.1, 34.9, '30 g'],
  ['Cottage cheese', 'Hill Dairy', 98, 11.1, 3.4, 4.3],
  ['Wholemeal bread', 'Corner Bakery', 221, 10.4, 38, 2.5, '1 slice (44 g)'],
  ['White bread', 'Corner Bakery', 238, 8.8, 45.4, 1.6, '1 slice (40 g)'],
  ['Chapati', 'Corner Bakery', 299, 9.6, 46.1, 9.2, '1 piece (55 g)'],
  ['Basmati rice', 'Long Grain House', 354, 8.5, 78, 0.8, '75 g'],
  ['Brown rice', 'Long Grain House', 362, 7.5, 76, 2.7],
  ['Spaghetti', 'Casa Verde', 359, 12.5, 71.7, 1.5, '75 g'],
  ['Tomato soup', 'Kettle and Bowl', 54, 0.9, 6.9, 2.4, '1/2 tin (200 g)'],
  ['Lentil soup', 'Kettle and Bowl', '250', 4.1, 9.8, 1.2, '300 g'],
  ['Chicken noodle soup', 'Kettle and Bowl', 34, 1.9, 4.6, 0.8, '300 g'],
  ['Chopped tomatoes', 'Casa Verde', 23, 1.1, 3.7, 0.2, '200 g'],
  ['Chickpeas in water', 'Casa Verde', 128, 7.2, 16.1, 2.9, '120 g'],
  ['Red lentils', 'Long Grain House', 345, 24.3, 52, 1.6],
  ['Baked beans', 'Kettle and Bowl', 79, 4.7, 12.9, 0.2, '1/2 tin (207 g)'],
  ['Hummus', 'Casa Verde', 278, 7.1, 10.2, 22.3, '50 g'],
  ['Peanut butter', 'Trail Pantry', 597, 25.9, 12.7, 48.4, '15 g'],
  ['Mixed nuts', 'Trail Pantry', 629, 17.8, 11.5, 55.2, '30 g'],
  ['Dates', 'Palm Grove', 282, 2.5, 68, 0.4, '3 dates (24 g)'],
  ['Raisins', 'Palm Grove', 299, 3.1, 69.3, 0.5, '30 g'],
  ['Dark chocolate 70%', 'Cocoa Lane', 572, 7.8, 34, 42.6, '25 g'],
  ['Ginger biscuits', 'Corner Bakery', 457, 5.6, 73.1, 14.9, '2 biscuits (20 g)'],
  ['Sea salt crisps', 'Field Kitchen', 519, 6.1, 52, 31, '25 g'],
  ['Apple juice', 'Orchard Road', 46, 0.1, 11.1, 0.1, '200 ml'],
  ['Orange juice', 'Orchard Road', 43, 0.7, 9.1, 0, '200 ml'],
  ['Green tea', 'Quiet Leaf', 1, 0, 0.2, 0, '250 ml', 'tea-time'],
  ['Ground coffee', ',House blend', 2, 0.1, 0, 0, '125 ml'],
  ['Honey', 'Orchard Road', 329, 0.4, 81.5, 0, '15 g'],
  ['Tuna in water', 'North Pier', 109, 25, 0, 1, '1 tin (112 g)'],
  ['Fish fingers', 'North Pier', 221, 13.5, 20, 9.5, '3 fingers (84 g)'],
  ['Vegetable samosa', 'Field Kitchen', 238, 5.2, 27.9, 11, '1 samosa (50 g)'],
  [null, 'Field Kitchen', 120, 3, 15, 4],
]

export default async function foodSearch(call: Call, ctx: Context): Promise<Answer> {
  const asked = (call.query.get('search_terms') ?? '').toLowerCase()
  // The catalogue sends away whoever comes while it has too much to do; here that can be asked for.
  if (asked === 'busy') throw new Refusal(503, { message: 'Service unavailable' })
  const words = asked.split(/\s+/).filter(Boolean)
  const found = PRODUCTS.flatMap(([name, brands, kcal, protein, carbs, fat, serving, picture], place) => {
    const text = `${name ?? ''} ${brands ?? ''}`.toLowerCase()
    if (words.length === 0 || !words.every((word) => text.includes(word))) return []
    const figures = {
      'energy-kcal_100g': kcal,
      proteins_100g: protein,
      carbohydrates_100g: carbs,
      fat_100g: fat,
    }
    return {
      code: `20000000000${String(place).padStart(2, '0')}`,
      ...(name !== null && { product_name: name }),
      brands,
      ...(picture && { image_front_small_url: `${ctx.url}/gifs/${picture}.gif` }),
      nutriments: Object.fromEntries(Object.entries(figures).filter(([, figure]) => figure !== null)),
      serving_size: serving ?? '',
    }
  })
  const size = Number(call.query.get('page_size')) || 24
  return { status: 200, body: { count: found.length, page: 1, page_size: size, products: found.slice(0, size) } }
}
