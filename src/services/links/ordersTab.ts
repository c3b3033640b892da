/** Other pages open the orders tab at one kind of orders by its number, as `moduleCode`. */
export const orderKinds = { services: 0, cards: 1, venues: 3, mall: 4, washes: 5, charges: 6, laundry: 7, meals: 8 }

/** Menus and the "me" tab open the service orders with one of these filters, as `types`. */
export const orderShortcuts = { all: 0, unpaid: 1, booked: 2, refunding: 8 }
