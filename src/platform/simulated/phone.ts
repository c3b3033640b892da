/*
 * Shows the number in a dialog instead of dialling it.
 */
import { onAnyPage } from '../dialogs'

export const dial = (number: string) => onAnyPage.modal({ title: number, text: '模拟：这台设备不能打电话', cancelText: '取消', confirmText: '呼叫' })
