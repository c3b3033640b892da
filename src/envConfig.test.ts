/*
 * Checks `findWrongSettings` from both sides. Values of a wrong form must each give a message that
 * begins with the setting's name, and a set of well-formed values must give none.
 */
import { expect, test } from 'vitest'
import { findWrongSettings } from '../scripts/settings'

test('a build names the settings whose values have a wrong form', () => {
  const wrong = {
    VITE_SERVER: ['https://api.welmo.example/', 'api.welmo.example', 'https://api.welmo.example/v1'],
    VITE_MALL_URL: ['https://mall.welmo.example/', 'mall.welmo.example', '//mall.welmo.example'],
    VITE_IMAGE_URL: ['https://cdn.welmo.example/pictures'],
    VITE_SERVICE_CHAT_URL: ['work.weixin.qq.com', 'javascript:alert(1)'],
    VITE_TRUSTED_ORIGINS: ['*', 'https://a.example,https://b.example/page'],
    VITE_ADDRESS_CENTRE: ['30.2084,120.2103', '120.2103', '120.2103,30.2084,5', ',', '杭州市'],
    VITE_MINI_PROGRAMS: ['[{ appid: 1 }]', '{}', '[null]', '[{ "appid": "wx1" }]'],
    VITE_SM2_PUBLIC_KEY: ['04abc'],
    VITE_SM4_KEY: ['a-key-of-letters-instead-of-hexs'],
    VITE_MALL_IV: ['seventeen-letters'],
  }
  for (const [name, values] of Object.entries(wrong)) {
    for (const value of values) {
      // Each call gets a single setting, so the settings left out mustn't be reported. The array
      // has one element, so a second message for the same value would fail too. The second
      // argument of `expect` names the value in a failure.
      expect(findWrongSettings({ [name]: value }), value).toEqual([expect.stringMatching(`^${name}: `)])
    }
  }
  // A port, a path on the server, a list and an empty `VITE_MINI_PROGRAMS` are all allowed.
  expect(findWrongSettings({
    VITE_SERVER: 'https://api.welmo.example:8443', VITE_MALL_URL: '/shop', VITE_TRUSTED_ORIGINS: 'welmo.example,https://b.example:81',
    VITE_FILES_URL: '/oss/,https://files.welmo.example/', VITE_PLATFORM_APP_URL: 'rorivo://', VITE_MINI_PROGRAMS: '',
    VITE_SERVICE_CITY: '杭州市',
  })).toEqual([])
})
