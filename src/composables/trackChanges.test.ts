/*
 * Checks that a form sends its changed fields, and goes on sending a field that has been changed
 * back. `newTag` shows that fields are compared after the conversion into the record's form.
 */
import { expect, test } from 'vitest'
import { trackChanges } from './trackChanges'

test('a form returns only what the user has changed, also if they change it back after a try', async () => {
  const form = { title: '自行车', tag: undefined as string | undefined, newTag: '', price: 80 }
  const findChanges = trackChanges(form, ({ tag, newTag, ...goods }) => ({ ...goods, tags: [tag, newTag].join() }))
  expect(findChanges()).toEqual({})
  form.title = '折叠自行车'
  expect(findChanges()).toEqual({ title: '折叠自行车' })
  Object.assign(form, { title: '自行车', newTag: '九成新' })
  // The title equals the loaded one again, but an earlier call has reported it. `join` writes the
  // undefined `tag` as an empty text, hence the leading comma.
  expect(findChanges()).toEqual({ title: '自行车', tags: ',九成新' })

  const findRestored = trackChanges(form)
  form.price = 60 // restored by the draft
  // Lets the queued first comparison see 60, so that 80 counts as a change afterwards.
  await Promise.resolve()
  form.price = 80
  expect(findRestored()).toEqual({ price: 80 })
})
