import { deepEqual, equal } from 'node:assert/strict'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey(
  'Two products are written down though the first answer is lost, and an old draft leaves newer words',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer } = stage
    const products = async () =>
      (
        await person.client
          .from('skin_products')
          .select('id, name, expires_on, photo_path, ingredients')
          .order('created_at')
      ).data ?? []
    await person.client.from('skin_avoid').insert({ word: 'parfum' })
    await open('/skincare-product')
    await write('Name', 'Barrier cream')
    await press('Moisturiser')
    await write('Ingredients, as printed', 'AQUA•GLYCERIN•PARFUM')
    await see("Your avoid list mentions parfum. It's in the ingredients you typed.")
    await write('Printed expiry, optional', 'soon')
    await press(/^Save$/)
    await see('Use a date like 2027-05.')
    await write('Printed expiry, optional', '2027-5')
    await loseAnswer(/rest\/v1\/skin_products/)
    await press(/^Save$/)
    await see('Not saved. Try again.')
    // It has arrived all the same: the form is empty for the next one.
    await open('/skincare-product')
    await until(
      () => page.getByLabel('Name').inputValue(),
      (name) => name === '',
    )
    await write('Name', 'Night serum')
    await press(/^Save$/)
    const [cream, serum] = await until(products, (rows) => rows.length === 2)
    deepEqual([cream?.name, cream?.expires_on, serum?.name], ['Barrier cream', '2027-05-31', 'Night serum'])

    // A note is begun here, while another phone writes what is in it.
    await open(`/skincare-product?id=${serum?.id}`)
    await write('Note', 'Two evenings a week')
    await person.client.from('skin_products').update({ ingredients: 'Aqua, Retinol' }).eq('id', serum?.id)
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Choose from your photos')])
    const broken = { status: 500, json: { message: 'broken' } }
    await page.route(/storage\/v1\/object\/skin-photos/, (route) => route.fulfill(broken), { times: 1 })
    await chooser.setFiles('assets/pictures/icon.png')
    await see('The photo could not be saved. Please try again.')
    await press(/^Try again$/)
    await page.locator('img[src*="/skin-photos/"]').first().waitFor()
    await press(/^Save$/)
    const stored = await until(
      async () =>
        (await person.client.from('skin_products').select('note, ingredients').eq('id', serum?.id).single()).data,
      (row) => row?.note !== null,
    )
    deepEqual(stored, { note: 'Two evenings a week', ingredients: 'Aqua, Retinol' })
    equal((await products())[1]?.photo_path?.startsWith(`${person.id}/products/${serum?.id}/`), true)

    // A test spot of some days is cleared by a slip.
    const spot = { patch_started_on: '2026-03-01', patch_status: 'watching' }
    await person.client.from('skin_products').update(spot).eq('id', serum?.id)
    await open(`/skincare-product?id=${serum?.id}`)
    await press(/^Clear$/)
    await see('Start a test spot today')
    await press('Undo')
    await see(/^Test spot, day \d+\. Time to note how it went$/)
  },
)

journey(
  'A skincare routine tells what its products say of each other, and puts them in their usual order',
  async (stage) => {
    const { person, open, see, press, page } = stage
    const { client } = person
    const { data: products } = await client
      .from('skin_products')
      .insert([
        { name: 'Oat cleanser', category: 'cleanser', actives: [] },
        { name: 'Night cream', category: 'moisturiser', actives: ['retinoid'] },
        { name: 'Peel', category: 'exfoliant', actives: ['aha'] },
      ])
      .select('id, name')
    const idOf = (name: string) => products?.find((product) => product.name === name)?.id ?? null
    const { data: routine } = await client
      .from('routines')
      .insert({ name: 'Evening skin', part: 'evening', kind: 'skincare' })
      .select('id')
      .single()
    const titles = [
      ['Cream', 'Night cream'],
      ['Breathe', ''],
      ['Peel it', 'Peel'],
      ['Cleanse', ''],
    ]
    await client.from('routine_steps').insert(
      titles.map(([title, name = ''], sort_order) => ({
        routine_id: routine?.id,
        title,
        sort_order,
        product_id: idOf(name),
      })),
    )

    await open(`/routine-edit?id=${routine?.id}`)
    await see('Retinoid and AHA in one routine')
    await press("Don't show this again")
    await press('More about step 4')
    await press('Oat cleanser')
    await press('Put in the usual order')
    await see('Moved into the usual order.')
    await press('Save routine')
    const order = async () =>
      (await client.from('routine_steps').select('title').eq('routine_id', routine?.id).order('sort_order')).data
        ?.map(({ title }) => title)
        .join()
    equal(await until(order, (said) => !said?.startsWith('Cream')), 'Cleanse,Breathe,Peel it,Cream')

    await open(`/routine-run?id=${routine?.id}`)
    await see('Oat cleanser')
    await open(`/routine-edit?id=${routine?.id}`)
    await see('Put in the usual order')
    equal(await page.getByText('Retinoid and AHA in one routine').count(), 0)
  },
)
