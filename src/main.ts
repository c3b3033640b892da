/** This file must stay small, because it sends the first calls while the rest of the code loads. */
import { sendFirstCalls } from './api/send'
import { isAtHome, loadFirstPictures, rememberFirstPictures } from './platform/firstPictures'
import { loadTable } from './screens'

/** Settles when the first page is open and the rest of the start-up has begun. */
export const ready = import('./start').then(start => start.ready)
if (isAtHome()) {
  void import('./features/home/pages/HomePage.vue')
  sendFirstCalls()
  loadFirstPictures()
  rememberFirstPictures()
} else void loadTable().catch(() => {})
