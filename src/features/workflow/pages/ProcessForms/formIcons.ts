/*
 * Chooses a picture for a form from the words in its icon name. The table is read from top to
 * bottom, and a clipboard is used when no word fits.
 */
import type { Component } from 'vue'
import Airplane from '~icons/ph/airplane-tilt-fill'
import Briefcase from '~icons/ph/briefcase-fill'
import Calendar from '~icons/ph/calendar-dots-fill'
import Car from '~icons/ph/car-fill'
import Clipboard from '~icons/ph/clipboard-text-fill'
import Clock from '~icons/ph/clock-fill'
import File from '~icons/ph/file-text-fill'
import House from '~icons/ph/house-fill'
import Money from '~icons/ph/money-wavy-fill'
import Receipt from '~icons/ph/receipt-fill'
import Cart from '~icons/ph/shopping-cart-fill'
import Stamp from '~icons/ph/stamp-fill'
import User from '~icons/ph/user-fill'
import Wrench from '~icons/ph/wrench-fill'

/** There is no fixed list of icon names, so the first word that matches decides. */
const icons: [words: RegExp, icon: Component][] = [
  [/plane|travel|trip/, Airplane], [/case|work|job/, Briefcase], [/calendar|date|leave/, Calendar], [/car$|vehicle/, Car],
  [/clock|time/, Clock], [/cart|shop|purchase/, Cart], [/receipt|bill|invoice/, Receipt],
  [/money|coin|pay|wallet/, Money], [/stamp|seal/, Stamp],
  [/home|house/, House], [/user|people|person/, User], [/tool|wrench|repair|setting/, Wrench], [/file|doc|note/, File],
]

/**
 * The name is put in lower case because the patterns are. For user-file, both User and File fit,
 * and User wins by its earlier place. The pattern car$ needs the name to end in car, so card
 * doesn't get a car.
 */
export const formIcon = (name = '') => icons.find(([words]) => words.test(name.toLowerCase()))?.[1] ?? Clipboard
